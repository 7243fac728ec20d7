import { Clipboard } from '@/platform/clipboard';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreFilter, CoreFilterHelper } from './filter';
import { CoreText } from './text';

afterEach(() => (document.documentElement.lang = ''));

describe('CoreText', () => {
  it('parses JSON, or answers the default', () => {
    expect(CoreText.parseJSON('{"a":1}', {})).toEqual({ a: 1 });
    expect(CoreText.parseJSON('5', {})).toBe(5);
    expect(CoreText.parseJSON('{"a":', {})).toEqual({});
    expect(CoreText.parseJSON(undefined, [])).toEqual([]);
    expect(CoreText.parseJSON('')).toBeUndefined();
  });

  it.each([
    [
      'a:3:{s:10:"printintro";i:1;s:8:"showsize";b:0;s:11:"filedetails";a:1:{s:4:"size";d:1.5E+3;}}',
      { printintro: 1, showsize: false, filedetails: { size: 1500 } },
    ],
    ['s:11:"é"; s:1:"x";', 'é"; s:1:"x'],
    ['a:2:{i:0;s:1:"a";i:1;N;}', { 0: 'a', 1: null }],
    ['a:0:{}', {}],
    ['a:2:{i:0;s:1:"a";}', undefined],
    ['s:99:"short";', undefined],
    ['O:8:"stdClass":0:{}', undefined],
    ['{"a":1}', undefined],
    ['', undefined],
    [null, undefined],
  ])('reads the serialised text %s', (text, value) => {
    expect(CoreText.unserialize(text)).toEqual(value);
  });

  it.each([
    [0, 2, '0 bytes', '0 byte'],
    [1, 2, '1 byte', '1 byte'],
    [1536, 2, '1.5 kB', '1,5 kB'],
    [1048575, 1, '1 MB', '1 MB'],
    [5_000_000, 0, '5 MB', '5 MB'],
    [1.234 * 1024 ** 3, 2, '1.23 GB', '1,23 GB'],
    [-1, 2, '', ''],
  ])('writes %s bytes with %s decimals as "%s"', (bytes, precision, english, indonesian) => {
    document.documentElement.lang = 'en';
    expect(CoreText.bytesToSize(bytes, precision)).toBe(english);
    document.documentElement.lang = 'id';
    expect(CoreText.bytesToSize(bytes, precision)).toBe(indonesian);
  });

  it.each([
    ['<p>Tom &amp; <b>Jerry</b></p><p>Two</p>', 'Tom & Jerry\nTwo', 'Tom & Jerry Two'],
    ['a<br>b<script>hit()</script><style>p{}</style>', 'a\nb', 'a b'],
    ['<ul>\n  <li>One</li>\n  <li>Two</li></ul>', 'One\nTwo', 'One Two'],
    ['1 < 2 and 3 > 2', '1 < 2 and 3 > 2', '1 < 2 and 3 > 2'],
    ['if a<b then', 'if a<b then', 'if a<b then'],
    [' plain\n\ntext ', 'plain\n\ntext', 'plain text'],
    ['<img src=x onerror="hit()">&nbsp;', '', ''],
    [undefined, '', ''],
  ])('cleans %s', (html, text, line) => {
    expect(CoreText.cleanTags(html)).toBe(text);
    expect(CoreText.cleanTags(html, { singleLine: true })).toBe(line);
  });

  it('decodes character references and leaves tags alone', () => {
    expect(
      CoreText.decodeHTMLEntities('<b>a &amp;amp; b</b> &lt;i&gt; &#39;&#x41;&eacute; R&D; &x'),
    ).toBe("<b>a &amp; b</b> <i> 'Aé R&D; &x");
  });

  it.each([
    ['One\nTwo\r\n\r\nThree', '<p>One<br>Two</p><p>Three</p>'],
    ['<b>One</b>\nTwo', '<p><b>One</b><br>Two</p>'],
    ['if a<b then', '<p>if a&lt;b then</p>'],
    ['<p>One\nTwo</p>', '<p>One\nTwo</p>'],
    ['One<br>\nTwo', 'One<br>\nTwo'],
    ['', ''],
  ])('formats the lines of "%s"', (text, html) => {
    expect(CoreText.formatHtmlLines(text)).toBe(html);
  });

  it.each([
    [1.005, 2, 1.01],
    [10.235, 2, 10.24],
    [66.666666, 1, 66.7],
    [1e-9, 2, 0],
    [1250, -2, 1300],
    [5, 0, 5],
  ])('rounds %s to %s decimals', (number, decimals, rounded) => {
    expect(CoreText.roundToDecimals(number, decimals)).toBe(rounded);
  });

  it('escapes what is special in patterns', () => {
    const mail = 'ana+lms(1)@school.example/[x]{2}|\\$^*?';
    // Browsers read the patterns of fields with this flag.
    const pattern = new RegExp(`^${CoreText.escapeForRegex(mail)}$`, 'v');

    expect(pattern.test(mail)).toBe(true);
    expect(pattern.test(mail.replace('.', 'x'))).toBe(false);
  });
});

it('tells whether a text was copied', async () => {
  const show = vi.spyOn(CoreToasts, 'show').mockResolvedValue(undefined as never);
  vi.spyOn(Clipboard, 'write').mockResolvedValueOnce().mockRejectedValueOnce(new Error('no'));
  await CoreText.copyToClipboard('a');
  await CoreText.copyToClipboard('a');

  expect(show.mock.calls.map(([{ message }]) => message)).toEqual([
    'core.copiedtoclipboard',
    'core.errorcopytoclipboard',
  ]);
});

describe('CoreFilter', () => {
  const name =
    '<span class="multilang" lang="en">Art <i>1</i></span> <span class="multilang" lang="id">Seni <i>1</i></span>: kelas A';

  it.each([
    ['id', 'Seni <i>1</i>: kelas A'],
    ['en-GB', 'Art <i>1</i>: kelas A'],
    ['fr', 'Art <i>1</i>: kelas A'],
  ])('shows texts of several languages in %s', async (lang, text) => {
    document.documentElement.lang = lang;
    expect((await CoreFilterHelper.getFiltersAndFormatText(name, 'course', 5)).text).toBe(text);
  });

  it.each([
    ['<p>So \\[\\sum_{n=1}^{10}\\frac{1}{n}\\]</p>', 'So [core.formula]'],
    ['What is \\(\\frac{1}{2}\\) of $$2\\pi r^{2}$$?', 'What is 1/2 of 2πr^2?'],
    ['\\(a < b\\) at 90\\(^\\circ\\), in \\(\\ce{H_2O}\\)', 'a < b at 90°, in H_2O'],
    ['\\begin{align}a &= b\\\\c &= d\\end{align}', '[core.formula]'],
    ['It is <math><mfrac><mn>1</mn><mn>2</mn></mfrac></math>', 'It is [core.formula]'],
    ['A \\(b, $$ and C:\\work', 'A \\(b, $$ and C:\\work'],
    ['<p><img src="roots.jpg" alt="Roots in brown water"></p>&nbsp;', 'core.filetype_image'],
    ['<p>Look: <img src="roots.jpg" alt="Roots"></p>', 'Look:'],
    ['<img src="1.png" alt="🙂"> <img class="emoticon" src="2.png" alt="sad">', '🙂 sad'],
    ['<img src="1.png" alt="" height="16">', 'core.filetype_image'],
    ['<video><source src="a.mp4">Your browser is old.</video>', 'core.filetype_video'],
    ['<audio src="a.mp3"></audio>', 'core.filetype_audio'],
    ['<iframe src="/h5p/embed.php?url=a"></iframe>', 'core.filetype_unknown'],
    ['<p><br></p>', ''],
  ])('says on one line what %s tells', async (html, line) => {
    expect(await CoreFilter.formatText(html, { clean: true, singleLine: true })).toBe(line);
  });

  it('cleans names, and applies no filter when told so', async () => {
    const options = { clean: true, singleLine: true, filter: false };
    expect(await CoreFilter.formatText('<b>My</b>\nschool &amp; co', options, [])).toBe(
      'My school & co',
    );
    expect(await CoreFilter.formatText(name, { filter: false }, ['multilang'])).toBe(name);
  });
});
