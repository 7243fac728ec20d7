import { CoreFilter } from './filter';
import { findFormulas } from './formulas';
import { CoreText } from './text';
import { toMarkup } from './typed-text';

it.each([
  ['\\(a\\) and $$b$$ and \\[c\nd\\]', ['\\(a\\)', '$$b$$', '\\[c\nd\\]']],
  ['\\(\\text{if \\(b\\)} c\\) d\\)', ['\\(\\text{if \\(b\\)} c\\)']],
  ['\\(a \\(b\\) \\(c', ['\\(a \\(b\\)']],
  ['\\(a { b\\) \\(c\\)', ['\\(c\\)']],
  ['\\begin{align*}a &= \\(b\\)\\end{align*}', ['\\begin{align*}a &= \\(b\\)\\end{align*}']],
  ['\\\\(a\\\\) \\$$5 or $$$$, C:\\(work, \\ref{a}', []],
  ['$$1\\$$$', ['$$1\\$$$']],
])('finds the formulas of %s', (text, formulas) => {
  expect(findFormulas(text).map(({ start, end }) => text.slice(start, end))).toEqual(formulas);
});

// Whoever writes such a post would freeze it for everybody, and for those who want to delete it.
it.each([
  ...['\\(', '\\[', '$$', '\\({ \\)', '\\begin{a}', '\\begin{', '\\ref{'],
  ...[
    '<a',
    '<',
    '</',
    '<!--',
    '&',
    '&a',
    '&lt;',
    '[[',
    '{',
    'http://',
    'www.',
    '(',
    ' ',
    '\n',
    '\r\n ',
  ],
])('takes no longer than others for a text full of %j', async (beginning) => {
  const text = `a${beginning.repeat(300_000 / beginning.length)}.`;
  const line = await CoreFilter.formatText(text, { clean: true, singleLine: true });

  expect(line).toMatch(/^a/);
  expect(CoreText.formatHtmlLines(text)).toContain('a');
  expect(toMarkup(text)).toMatch(/^a/);
});
