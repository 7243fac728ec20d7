import { toMarkup } from './typed-text';

const link = (url: string, text = url) => `<a href="${url}">${text}</a>`;

it.each([
  ['a < b\n& c', 'a &#60; b<br>&#38; c'],
  ['Look: https://school.example/map.', `Look: ${link('https://school.example/map')}.`],
  ['(www.school.example)', `(${link('https://www.school.example', 'www.school.example')})`],
  ['See https://a.example/x_(y), please', `See ${link('https://a.example/x_(y)')}, please`],
  ['(http://a.example/?a=1&b=2)!', `(${link('http://a.example/?a=1&#38;b=2')})!`],
  ['https://a.example/"onclick="x', `${link('https://a.example/')}&#34;onclick=&#34;x`],
  ['https:// and javascript:alert(1)', 'https:// and javascript:alert(1)'],
])('shows what somebody has typed, with its addresses as links: %s', (typed, markup) => {
  expect(toMarkup(typed)).toBe(markup);
});
