import { scopeCSS } from './prefix-css';

it.each([
  'li { list-style: attr(src) inside; list-style-position: outside }',
  'b {} li { --a: \\61ttr( src) }',
])('has no rules that could write the address of a picture on the page: %s', (css) => {
  expect(scopeCSS(css, 'p').cssRules).toHaveLength(0);
});
