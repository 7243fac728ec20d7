import type { AddonModDataField, AddonModDataValue } from '../data.contract';
import { describe as write } from './find';

it('writes down all that somebody has filled in, also what only looks like markup', () => {
  const filled: [type: string, value: AddonModDataValue][] = [
    ['text', 'Nets <old>'],
    ['textarea', '<p>Ask <b>him</b>.</p>'],
    ['number', ''],
    ['url', { url: 'river.example', text: 'The river' }],
  ];
  const fields = filled.map(([type], id): AddonModDataField => ({
    id,
    type,
    name: type,
    description: '',
    required: false,
  }));
  const contents = filled.map(([, value], fieldid) => ({ fieldid, value, files: [] }));

  expect(write(contents, fields)).toBe(
    '<h3>text</h3><p>Nets &lt;old&gt;</p>' +
      '<h3>textarea</h3><p>Ask <b>him</b>.</p>' +
      '<h3>url</h3><p>The river<br>river.example</p>',
  );
});
