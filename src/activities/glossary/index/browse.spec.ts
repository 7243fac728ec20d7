import { Translate } from '@/services/lang/translate';
import type { AddonModGlossaryShownEntry } from '../shown-entry';
import { type AddonModGlossaryWay, findEntries, partsOf } from './browse';

const entry = (
  concept: string,
  definition = '',
  more: Partial<AddonModGlossaryShownEntry> = {},
): AddonModGlossaryShownEntry => ({
  id: 1,
  slug: '1',
  glossaryid: 1,
  concept,
  definition,
  aliases: [],
  categoryid: 0,
  userid: 4,
  userfullname: 'Siti',
  timecreated: Date.UTC(2026, 5, 15) / 1000,
  timemodified: 0,
  approved: true,
  attachments: [],
  tags: [],
  canedit: false,
  ...more,
});

it.each([
  ['debit', ['Débit', 'Discharge', 'Flow']],
  ['DÉB', ['Débit', 'Discharge', 'Flow']],
  ['river flow', ['Flow']],
  ['strong', []],
  ['elsewhere', []],
])('finds "%s" in words first, then in what they mean', (search, concepts) => {
  const entries = [
    entry('Flow', '<p>What a river does. See <strong>débit</strong>.</p>'),
    entry('Discharge', '', { aliases: ['The debit'] }),
    entry('Débit'),
  ];
  expect(findEntries(entries, search).map(({ concept }) => concept)).toEqual(concepts);
});

it.each<[AddonModGlossaryWay, [string, string][]]>([
  [
    'letter',
    [
      ['#', '“So”'],
      ['E', 'Eel Épée'],
      ['Z', 'zebra'],
    ],
  ],
  [
    'category',
    [
      ['Animals', 'Eel zebra'],
      ['addon.mod_glossary.nocategory', '“So” Épée'],
    ],
  ],
  [
    'author',
    [
      ['Made', 'zebra'],
      ['Siti', '“So” Eel Épée'],
    ],
  ],
])('browses by %s', (way, parts) => {
  vi.spyOn(Translate, 'instant').mockImplementation((key) => String(key));
  const entries = [
    entry('zebra', '', { categoryid: 7, userfullname: 'Made' }),
    entry('Épée'),
    entry('Eel', '', { categoryid: 7 }),
    entry('“So”'),
  ];
  const found = partsOf(entries, { categories: [{ id: 7, name: 'Animals' }] }, way);
  expect(
    found.map(({ name, entries: all }) => [name, all.map((e) => e.concept).join(' ')]),
  ).toEqual(parts);
});
