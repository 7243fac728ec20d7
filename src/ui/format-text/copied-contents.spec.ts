import { keepKeysOfFiles } from './copied-contents';

it('copies rows as a table, and pictures without the key of who copies them', () => {
  keepKeysOfFiles();
  const url = 'https://school.example';
  document.body.innerHTML = `<table><tbody>
    <tr><td><img src="/_files/a.png" data-written-src="${url}/pluginfile/5/a.png"></td></tr>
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
});
