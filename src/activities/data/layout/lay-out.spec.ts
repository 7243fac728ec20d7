import { Translate } from '@/services/lang/translate';
import { fillTemplate } from '@/ui/safe-template/fill-template';
import { type TemplateList, textOfList } from '@/ui/safe-template/template-list';
import type { AddonModDataField, AddonModDataRecord, AddonModDataValue } from '../data.contract';
import type { AddonModDataShownEntry } from '../shown-entry';
import { type AddonModDataLayout, layOutEntry, layOutList } from './lay-out';

const field = (id: number, type: string, name: string) => ({ id, type, name }) as AddonModDataField;

const database = {
  id: 1,
  fields: [
    field(1, 'text', 'Salt & light'),
    field(2, 'url', 'Link'),
    field(3, 'number', 'Size [cm]'),
  ],
  listtemplateheader: '<table><tbody>',
  listtemplate:
    '<tr><td title="[[Link]]">[[Salt &amp; light]], [[Size [cm]]] [[Gone]]##constructor##</td></tr>',
  listtemplatefooter: '</tbody></table>',
  singletemplate: '',
} as AddonModDataRecord;

const entry = (id: number, text: string, ...others: AddonModDataValue[]) =>
  ({
    id,
    contents: [text, ...others].map((value, index) => ({ fieldid: index + 1, value, files: [] })),
  }) as Partial<AddonModDataShownEntry> as AddonModDataShownEntry;

const show = ({ text, parts }: AddonModDataLayout<string | TemplateList>): HTMLElement => {
  const template = typeof text === 'string' ? text : textOfList(text);
  const filled = fillTemplate(template, new Map(Object.entries(parts)));

  return new DOMParser().parseFromString(filled, 'text/html').body;
};

beforeEach(() => void vi.spyOn(Translate, 'instant').mockImplementation((key) => String(key)));

it('makes one table of all entries, in which each has its own values', () => {
  const entries = [
    entry(1, '<b>[[Size]]</b> [[2:3]]', { url: 'river.example', text: '' }, '1.5'),
    { ...entry(2, 'Crab'), unsent: { problem: null } },
  ];
  const table = show(layOutList(database, entries, () => undefined));
  const [first, second] = table.querySelectorAll('td');

  expect(table.querySelectorAll('table')).toHaveLength(1);
  expect(first.textContent).toBe('<b>[[Size]]</b> [[2:3]], 1.5 [[Gone]]');
  expect(first.title).toBe('https://river.example');
  // What isn't sent yet says so in its own cell.
  expect(second.firstElementChild?.matches('[data-template-part]')).toBe(true);
  expect(second.textContent).toBe(' Crab,  [[Gone]]');
});

it('has a layout for databases without one, whatever their fields are called', () => {
  const fields = [field(1, 'text', '[[Size]]<i>'), field(2, 'textarea', 'What it looked like')];
  const drawn = entry(1, 'Crab', '<p><img src="crab.png"></p>');
  const shown = show(layOutEntry({ ...database, fields }, drawn, () => undefined));
  const [name, drawing] = shown.querySelectorAll('dd');

  expect(shown.querySelector('dt')!.textContent).toBe('[[Size]]<i>');
  expect(name.textContent).toBe('Crab');
  expect(drawing.childElementCount).toBe(1);
});
