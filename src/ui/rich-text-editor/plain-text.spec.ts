import { readPlainText, writePlainText } from './plain-text';

it.each([
  ['', '', ''],
  ['a<br>b', 'a\nb', '<p>a<br>b</p>'],
  [
    '<p>a &lt; b\n&amp; c<br>d</p>\n<p>e</p>',
    'a < b & c\nd\n\ne',
    '<p>a &lt; b &amp; c<br>d</p><p>e</p>',
  ],
])('shows %s in a plain field', (html, text, written) => {
  expect(readPlainText(html)).toBe(text);
  expect(writePlainText(text)).toBe(written);
});

it.each(['<p>a <b>b</b></p>', '<p class="x">a</p>', '<img src="a.png">'])(
  'leaves %s as markup, so that nothing of it gets lost',
  (html) => expect(readPlainText(html)).toBeUndefined(),
);
