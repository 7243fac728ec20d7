import { findFormulas } from './formulas';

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
