import { toCopiedText } from './copied-text';

it.each([
  ['One<br><br>Two<br />\nThree', 'One\n\nTwo\nThree'],
  [
    '<p>Tom &amp; <b>Jerry</b></p>\n<p>Two<br></p><div>Three</div>Four',
    'Tom & Jerry\n\nTwo\n\nThree\nFour',
  ],
  [
    'Bring:<ul>\n <li>Boots</li><li><p>A hat</p></li></ul><ol start="3"><li>Go</li></ol>',
    'Bring:\n\n• Boots\n• A hat\n\n3. Go',
  ],
  ['<ul><li>One<ul><li>Two</li></ul></li></ul>', '• One\n• Two'],
  ['<pre>if a:\n  b</pre>&nbsp; c', 'if a:\n  b\n\n  c'],
  ['<table><tr><td>1</td><td>2</td></tr><tr><td>3</td></tr></table>', '1 2\n3'],
  ['if a<b then', 'if a<b then'],
  ['a<script>hit()</script><!-- b -->', 'a'],
])('copies %s as it looks', (markup, text) => {
  expect(toCopiedText(markup)).toBe(text);
});
