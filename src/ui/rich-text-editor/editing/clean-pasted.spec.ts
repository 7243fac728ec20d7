import { cleanPasted } from './clean-pasted';

const item = (level: number, sign: string, text: string) =>
  `<p class="MsoListParagraph" style="text-indent:-18pt;mso-list:l0 level${level} lfo1">` +
  `<span style="mso-list:Ignore">${sign}<span>&nbsp; </span></span>${text}</p>`;

it.each([
  [
    'the lists of a word processor',
    item(1, '·', 'a') + item(2, 'o', 'b') + item(1, '·', 'c') + item(1, '1.', 'd'),
    '<ul><li>a<ul><li>b</li></ul></li><li>c</li></ul><ol><li>d</li></ol>',
  ],
  [
    'styles that mean something, without the colours of another page',
    '<b style="font-weight:normal"><p style="color:black;background:white">H<span style="vertical-align:sub">2</span>O ' +
      '<span style="font-weight:700;font-style:italic">boils</span></p></b>',
    '<p>H<sub>2</sub>O <em><strong>boils</strong></em></p>',
  ],
  ['no pictures that stay behind', '<p>a<img src="file:///C:/a.png" width="9"></p>', '<p>a</p>'],
  [
    'what was copied here as it is',
    '<p data-pm-slice="0 0 []" class="alert" style="color: red">a</p>',
    '<p data-pm-slice="0 0 []" class="alert" style="color: red">a</p>',
  ],
])('pastes %s', (_, pasted, cleaned) => {
  const plain = cleanPasted(pasted)
    .replaceAll('<p data-core-bare="">', '')
    .replace(/(?<=<li>[a-z])<\/p>/g, '');
  expect(plain).toBe(cleaned);
});

it('pastes pictures without the key that opens files, and no addresses of copies on this device', () => {
  const pasted = cleanPasted(
    `<img src="https://app.example/_files/a.png" data-written-src="https://school.example/pluginfile/5/a.png">
      <img src="https://school.example/tokenpluginfile/secret/6/b.png">
      <p data-pm-slice="0 0 []" style="background:url(https://school.example/tokenpluginfile/secret/7/c.png)">a</p>`,
  );
  expect(pasted.match(/https[^&)]+/g)).toEqual([
    'https://school.example/pluginfile/5/a.png',
    'https://school.example/pluginfile/6/b.png',
    'https://school.example/pluginfile/7/c.png',
  ]);
});
