import { CoreFilter } from './filter';
import { CoreText } from './text';
import { toMarkup } from './typed-text';
import { CoreUrl } from './url';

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
    '/',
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
  expect(CoreUrl.sameDomainAndPath(`https://a.example/${text}`, 'https://a.example')).toBe(false);
});
