import { keepKeysOfFiles } from './copied-contents';

const begin = vi.fn();
customElements.define(
  'test-part',
  class extends HTMLElement {
    connectedCallback(): void {
      begin();
    }
  },
);

it('copies rows that are seen as a table, and pictures without the key of who copies or drags them', () => {
  keepKeysOfFiles();
  const url = 'https://school.example';
  document.body.innerHTML = `<table><tbody>
    <tr><td><img src="/_files/a.png" data-written-src="${url}/pluginfile/5/a.png"><test-part /></td></tr>
    <tr style="display:none"><td><img src="${url}/pluginfile/7/c.png"></td></tr>
    <tr><td><img src="${url}/tokenpluginfile/secret/6/b.png"></td></tr></tbody></table><textarea></textarea>`;
  getSelection()!.selectAllChildren(document.querySelector('tbody')!);
  const copy = (place: string) => {
    const setData = vi.fn();
    const event = Object.assign(new Event('copy', { bubbles: true }), {
      clipboardData: { setData },
    });
    document.querySelector(place)!.dispatchEvent(event);

    return (setData.mock.calls[0]?.[1] ?? '') as string;
  };

  expect(copy('td')).toMatch(/^<table><tbody>/);
  expect(copy('td').match(/(?<=src=")[^"]+/g)).toEqual([
    `${url}/pluginfile/5/a.png`,
    `${url}/pluginfile/6/b.png`,
  ]);
  expect(copy('textarea')).toBe('');
  // What is copied doesn't begin to work.
  expect(begin).toHaveBeenCalledOnce();

  const types = ['text/uri-list', 'application/x-moz-file-promise-url'];
  const dragged = new Map(types.map((type) => [type, `${url}/tokenpluginfile/secret/6/b.png`]));
  const dataTransfer = {
    types,
    getData: (type: string) => dragged.get(type),
    setData: (type: string, data: string) => dragged.set(type, data),
    clearData: (type: string) => dragged.delete(type),
  };
  document.dispatchEvent(Object.assign(new Event('dragstart'), { dataTransfer }));
  expect([...dragged.values()]).toEqual([`${url}/pluginfile/6/b.png`]);
});
