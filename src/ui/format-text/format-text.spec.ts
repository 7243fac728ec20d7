import { ComponentFixture, TestBed } from '@angular/core/testing';

import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { CoreFormatTextComponent } from './format-text';

const SITE = 'https://school.example/learn';

let fixture: ComponentFixture<CoreFormatTextComponent>;
let element: HTMLElement;
let renderings: number;

async function show(inputs: Record<string, unknown>): Promise<void> {
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.detectChanges();
  await vi.waitFor(() => expect(renderings).toBeGreaterThan(0), { timeout: 10_000 });
}

beforeEach(async () => {
  await new TestAccounts().signIn(SITE);
  fixture = TestBed.createComponent(CoreFormatTextComponent);
  element = fixture.nativeElement;
  renderings = 0;
  fixture.componentInstance.afterRender.subscribe(() => renderings++);
});

afterEach(() => vi.restoreAllMocks());

it('shows only the latest of texts that follow each other, and tells so once', async () => {
  fixture.componentRef.setInput('text', '<p>First</p>');
  fixture.detectChanges();
  await show({ text: '<p>Second</p>', courseId: 2 });
  expect([element.textContent, renderings]).toEqual(['Second', 1]);

  renderings = 0;
  await show({ text: '' });
  expect([element.childNodes.length, renderings]).toEqual([0, 1]);
});

it('links documents that a frame could only show without protection, or that would read the key to files', async () => {
  await show({
    text: `<iframe src="https://elsewhere.example/Kisi%20kisi.pdf?a=1"></iframe>
      <iframe src="/_files/a/b.pdf"></iframe><iframe src="${SITE}/tokenpluginfile/secret/5/b.html"></iframe>`,
  });

  const links = Array.from(element.querySelectorAll('a'), (link) => [link.href, link.textContent]);
  expect(links).toEqual([
    ['https://elsewhere.example/Kisi%20kisi.pdf?a=1', 'Kisi kisi.pdf'],
    [`${SITE}/pluginfile/5/b.html`, 'b.html'],
  ]);
  expect(element.querySelectorAll('iframe')).toHaveLength(1);
});

it('completes addresses for the site, and opens its files with their key', async () => {
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'checkAndFixPluginfileURL').mockImplementation(
    async (url) => `${url}?key`,
  );
  await show({
    text: `<a href="mod/page/view.php?id=3">a</a><a href="#end">b</a><img src="${SITE}/pluginfile/1/a.png">
      <img src="https://elsewhere.example/a.png"><iframe src="https://video.example/1" width="560" height="315"></iframe>
      <p style="background-image:url('${SITE}/pluginfile/1/b.png')">Words on a picture</p>`,
  });

  const addresses = Array.from(element.querySelectorAll('a, img'), (found) =>
    found.getAttribute(found.matches('a') ? 'href' : 'src'),
  );
  expect(addresses).toEqual([
    `${SITE}/mod/page/view.php?id=3`,
    '#end',
    `${SITE}/pluginfile/1/a.png?key`,
    'https://elsewhere.example/a.png',
  ]);
  expect(element.querySelector('iframe')!.getAttribute('sandbox')).not.toContain('navigation');
  // Whoever writes styles could have them tell the key to other hosts. So the picture doesn't come, but the words can be read.
  const { backgroundImage, backgroundColor } = element.querySelector('p')!.style;
  expect(backgroundImage).toBe(`url("${SITE}/pluginfile/1/b.png")`);
  expect(backgroundColor).toBe('white');
});

it('keeps the place of pictures whose size is known, while their address isn’t', async () => {
  const address = Promise.withResolvers<string>();
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'checkAndFixPluginfileURL').mockReturnValue(
    address.promise,
  );
  await show({
    text: `<img src="${SITE}/pluginfile/1/a.png" width="640" height="320"><p>Below</p>`,
  });
  const image = element.querySelector('img')!;
  expect(decodeURIComponent(image.src)).toContain('width="640" height="320"');

  address.resolve(`${SITE}/pluginfile/1/a.png?key`);
  await vi.waitFor(() => expect(image.src).toContain('a.png?key'));
});

it('has pictures and lines of a fixed size fit narrow screens', async () => {
  await show({
    text: `<img src="https://elsewhere.example/a.png" style="height:400px; width:800px">
      <img src="https://elsewhere.example/b.png" width="576" style="height:3in;max-width:none">
      <p style="white-space:nowrap;margin-left:336px;margin-inline-end:9em">A long line</p><pre style="white-space:pre">A listing</pre>`,
  });

  const [image, other, line, listing] = element.querySelectorAll<HTMLElement>('img, p, pre');
  expect(image.outerHTML).toContain('width="800" height="400"');
  expect(image.style.height).toBe('');
  expect(other.style.cssText).toBe('height: auto; max-height: 3in;');
  expect([line, listing].map(({ style }) => style.whiteSpace)).toEqual(['normal', 'pre']);
  expect(line.style.marginLeft).toBe('min(336px, max(1rem, 50% - 7rem))');
  expect(line.style.marginInlineEnd).toBe('min(9em, max(1rem, 50% - 7rem))');
});

it('keeps the colours of coloured boxes, and of all that lies in them', async () => {
  await show({
    text: `<div style="background:navy;color:white">A<p style="background:white;color:black">B</p></div>
      <p style="background:rgba(255,255,255,0);color:black">C</p><p style="background-image:initial">D</p>
      <p style="background-color:var(--of-the-theme)">E</p><font color="C00000">F</font>
      <p style="background-image:url(a.png)"><font color="white">G</font></p>`,
  });

  const [box, inner, ...others] = element.querySelectorAll<HTMLElement>('div, p');
  expect(box.className).toBe('core-own-background');
  expect([inner.style.backgroundColor, inner.style.color]).toEqual(['white', 'black']);
  const onPicture = others.pop()!;
  expect(onPicture.style.backgroundColor).not.toBe('white');
  expect(others.map(({ className, style }) => className + style.color)).toEqual(['', '', '']);
  expect(element.querySelector('font')!.style.cssText).toBe('--written-color: #C00000;');
});

it('keeps the colours of words that lie on a picture, but not of those beside an icon', async () => {
  const words = '<b style="position:absolute;color:white">H</b>';
  const icons = ['width="24"', 'height="24"', 'style="width:1.5em"', 'style="height:24px"'];
  const sizes = ['', 'width="300" height="80"', 'style="height:80px"', ...icons];
  await show({
    text: sizes
      .map((size) => `<div style="position:relative"><img src="a.png" ${size}>${words}</div>`)
      .join(''),
  });
  // Where only a height is told, the picture shows whether it is a banner.
  element.querySelectorAll('img[style*="height"]').forEach((picture, index) => {
    const naturalWidth = { value: [600, 128][index] };
    Object.defineProperties(picture, { naturalWidth, naturalHeight: { value: 100 } });
    picture.dispatchEvent(new Event('load'));
  });

  const classes = Array.from(element.querySelectorAll('b'), ({ className }) => className);
  const own = 'core-own-background';
  expect(classes).toEqual([own, own, own, '', '', '', '']);
});

it('takes no address for a colour, which styles could write on the page', async () => {
  await show({
    text: `<font color="attr(src)" src="${SITE}/pluginfile/1/a.png"><i style="list-style:var(--written-color)">a</i></font>`,
  });

  expect(element.querySelector('font')!.style.cssText).toBe('');
});

it('opens links in the app if it can, else in the browser', async () => {
  const take = vi.spyOn(CoreContentLinksHelper, 'handleLink').mockResolvedValueOnce(true);
  const browse = vi.spyOn(CoreUtils, 'openInBrowser').mockResolvedValue();
  await show({ text: '<a href="https://elsewhere.example/"><b>Here</b></a>' });

  element.querySelector('b')!.click();
  await vi.waitFor(() => expect(take).toHaveBeenCalledTimes(1));
  expect(browse).not.toHaveBeenCalled();

  take.mockResolvedValue(false);
  element.querySelector('b')!.click();
  await vi.waitFor(() =>
    expect(browse).toHaveBeenCalledWith('https://elsewhere.example/', { showBrowserWarning: true }),
  );
});

it('can show a text without its markup, and mark what was looked for', async () => {
  await show({
    text: '<p>Ani &lt;b&gt;</p><p>Wijaya: \\[x^2\\]</p>',
    clean: true,
    singleLine: true,
    highlight: 'ANI',
  });

  expect(element.innerHTML).toBe('<mark>Ani</mark> &lt;b&gt; Wijaya: x^2');
});

it('opens the explanations that a text hides, by a tap or a key, and leaves links alone', async () => {
  const open = vi.spyOn(CorePopovers, 'open').mockResolvedValue(undefined);
  await show({
    text: `<span data-toggle="tooltip" data-html="true" title="In <b>mud</b>">Mangroves</span>
      <a href="#" data-bs-toggle="popover" data-bs-content="1 < 2"><i class="icon"></i></a>
      <a href="https://elsewhere.example" data-toggle="tooltip" title="Elsewhere">A link</a>
      <span data-toggle="tooltip">Nothing to say</span>`,
  });
  const buttons = [...element.querySelectorAll<HTMLElement>('[tabindex="0"]')];
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['Mangroves', '?']);

  buttons[0].click();
  await vi.waitFor(() => expect(open).toHaveBeenCalledOnce());
  buttons[1].dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await vi.waitFor(() =>
    expect(open.mock.calls.map(([{ componentProps }]) => componentProps)).toEqual([
      { content: 'In <b>mud</b>', html: true },
      { content: '1 < 2', html: false },
    ]),
  );
});
