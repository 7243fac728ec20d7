import { CoreConstants } from '@/services/constants';
import { CoreSanitizer } from './sanitizer';

/** The markup as the page would hold it. */
function show(html: string): HTMLElement {
  const box = document.createElement('div');
  box.innerHTML = CoreSanitizer.sanitize(html);

  return box;
}

beforeEach(() => {
  CoreConstants.CONFIG = { customurlscheme: 'tavrekmobile' } as typeof CoreConstants.CONFIG;
});

describe('CoreSanitizer', () => {
  it.each([
    '<p class="lead" lang="id">Satu <strong>dua</strong><br>tiga</p>',
    '<table class="generaltable"><tbody><tr><th scope="row" colspan="2">A</th><td>1</td></tr></tbody></table>',
    '<img src="https://school.example/a.png" alt="A" width="20">',
    '<img src="data:image/png;base64,AAAA" alt="A">',
    '<video controls="" poster="/_files/s1/a.png"><source src="/_files/s1/a.mp4" type="video/mp4"></video>',
    '<pre><code class="language-js">if (a &lt; b) { }</code></pre>',
    '<p>The area is \\(\\pi r^2\\), and $$x &lt; y$$</p>',
    '<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>',
    '<label for="q1">Name</label><input type="text" name="q5:1_answer" id="q1" value="a">',
    '<select name="q5:1_sub"><option value="1" selected="">Yes</option></select><textarea name="t">a</textarea>',
    '<p style="color: red; text-align: center;">Red</p>',
    '<details open=""><summary>More</summary>Text</details>',
  ])('keeps %s', (html) => {
    expect(CoreSanitizer.sanitize(html)).toBe(html);
  });

  it.each([
    '<script>hit()</script>',
    '<img src=x onerror=hit()>',
    '<img src="x" onerror\n=\n"hit()">',
    '<svg onload=hit()><g/onload=hit()></svg>',
    '<svg><script>hit()</script></svg>',
    '<svg><a xlink:href="javascript:hit()"><text>x</text></a></svg>',
    '<svg><animate onbegin=hit() attributeName=x dur=1s>',
    '<svg><use href="data:image/svg+xml,<svg id=x onload=hit()>#x"></use></svg>',
    '<svg><foreignObject><iframe srcdoc="<script>hit()</script>"></iframe></foreignObject></svg>',
    '<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=hit()&gt;">',
    '<form><math><mtext></form><form><mglyph><style></math><img src onerror=hit()>',
    '<noscript><p title="</noscript><img src=x onerror=hit()>"></noscript>',
    '<a href="javascript:hit()">x</a>',
    '<a href="java&#10;script:hit()">x</a>',
    '<a href="&#1;javascript:hit()">x</a>',
    '<a href="data:text/html,<script>hit()</script>">x</a>',
    '<iframe src="javascript:hit()"></iframe>',
    '<iframe srcdoc="<script>hit()</script>"></iframe>',
    '<iframe src="data:text/html,<script>hit()</script>"></iframe>',
    '<object data="javascript:hit()"></object><embed src="javascript:hit()">',
    '<form action="https://evil.example"><button formaction="javascript:hit()">x</button></form>',
    '<input autofocus onfocus=hit()>',
    '<details open ontoggle=hit()>x</details>',
    '<meta http-equiv="refresh" content="0;url=javascript:hit()"><base href="https://evil.example/">',
    '<link rel="stylesheet" href="https://evil.example/a.css"><style>body{display:none}</style>',
    '<div popover id="p">x</div><button popovertarget="p">x</button><dialog open>x</dialog>',
    '<core-evil (click)="hit()">x</core-evil>',
  ])('makes harmless: %s', (html) => {
    const box = show(html);

    expect(
      box.querySelector(
        'script, style, link, meta, base, object, embed, form, iframe, dialog, animate, use, core-evil',
      ),
    ).toBeNull();
    for (const element of box.querySelectorAll('*')) {
      for (const { name, value } of element.attributes) {
        expect(name).not.toMatch(/^(on|popover|form|srcdoc|action)|[()]/);
        if (/href|src/.test(name)) {
          expect(value).not.toMatch(/^(javascript|data:text)|script:/i);
        }
      }
    }
  });

  it('keeps what stood in a form, for the form of the app around it', () => {
    expect(CoreSanitizer.sanitize('<form action="/x">Name <input name="a"></form>')).toBe(
      'Name <input name="a">',
    );
  });

  it('keeps frames with an allowed address, without the rights of the app', () => {
    const [frame, ...others] = show(`
      <iframe src="https://video.example/1" width="560" allowfullscreen
        allow="camera; fullscreen *; microphone; autoplay"></iframe>
      <iframe src="file:///etc/passwd"></iframe><iframe></iframe>`).querySelectorAll('iframe');

    expect(others).toEqual([]);
    expect(frame.getAttribute('src')).toBe('https://video.example/1');
    expect(frame.getAttribute('width')).toBe('560');
    expect(frame.hasAttribute('allowfullscreen')).toBe(true);
    expect(frame.getAttribute('allow')).toBe(' fullscreen *; autoplay');
  });

  it('opens links beside the app, also those of its own scheme', () => {
    const links = show(`
      <a href="https://school.example/a" target="_top">a</a><a href="tavrekmobile://link=x">b</a>
      <a href="mailto:ana@school.example">c</a><a name="x">d</a>`).querySelectorAll('a');

    expect(Array.from(links, (link) => link.getAttribute('href'))).toEqual([
      'https://school.example/a',
      'tavrekmobile://link=x',
      'mailto:ana@school.example',
      null,
    ]);
    expect(Array.from(links, (link) => link.getAttribute('target'))).toEqual([
      '_blank',
      '_blank',
      '_blank',
      null,
    ]);
  });

  it.each([
    ['position: fixed; top: 0; left: 0; color: red', 'color: red;'],
    ['POSITION:FIXED !important; inset: 0; color: red', 'color: red;'],
    ['position: sticky; color: red', 'color: red;'],
    ['position: absolute; width: 100%', 'width: 100%;'],
    ['position: relative; top: -500px; color: red', 'position: relative; color: red;'],
    ['margin-top: -500px; color: red', 'color: red;'],
    ['transform: translateY(-100px); color: red', 'color: red;'],
    ["content: ') ; position: fixed; x: (' !important; top: 0; width: var(--a, &quot;a", null],
    // The address in use may hold the key to somebody's files.
    ['color: red; list-style: attr(title, \\61ttr(\\73&#13;&#10;rc)) inside', null],
  ])('keeps styled elements in their place: %s', (style, kept) => {
    expect(show(`<p style="${style}">x</p>`).querySelector('p')!.getAttribute('style')).toBe(kept);
  });

  it('lets a player fill the frame that the text made for it, and nothing beyond', () => {
    const box = show(`<div style="position: relative; padding-top: 56%; overflow: visible">
      <iframe src="https://video.example/1" style="position: absolute; top: 0; left: 0"></iframe></div>`);

    expect(box.querySelector('iframe')!.style.position).toBe('absolute');
    expect(box.querySelector('iframe')!.style.top).toBe('0px');
    expect(box.querySelector('div')!.style.overflow).toBe('hidden');
  });

  it('answers an empty text for none', () => {
    expect(CoreSanitizer.sanitize(undefined)).toBe('');
  });
});
