import { CoreConstants } from '@/services/constants';
import { CoreUrl, type CoreUrlPart } from './url';
import { CoreUrlUtils } from './url-utils';

const SITE = 'https://school.example/tavrek';
const KEY = 'a1b2c3';

beforeEach(() => {
  CoreConstants.CONFIG = { customurlscheme: 'tavrekmobile' } as typeof CoreConstants.CONFIG;
});

describe('isAllowed', () => {
  it.each([
    // address, as a frame, as a link, as media
    ['https://school.example/a', true, true, true],
    ['http://school.example/a', true, true, true],
    ['/_files/site1/a.pdf', true, true, true],
    ['#chapter', true, true, true],
    ['mailto:ana@school.example', false, true, false],
    ['tel:+62211234', false, true, false],
    ['geo:-6.2,106.8', false, true, false],
    ['tavrekmobile://link=https://school.example', false, true, false],
    ['TavrekMobile://token=abc', false, true, false],
    ['data:image/png;base64,AAAA', false, false, true],
    ['blob:https://school.example/1', false, false, true],
    ['data:text/html,<script>alert(1)</script>', false, false, false],
    ['javascript:alert(1)', false, false, false],
    ['javascript://school.example/%0aalert(1)', false, false, false],
    [' \u0001java\nscript:alert(1)', false, false, false],
    ['JaVaScRiPt:alert(1)', false, false, false],
    ['vbscript:x', false, false, false],
    ['file:///etc/passwd', false, false, false],
    ['intent://x#Intent;end', false, false, false],
    ['http://[broken', false, false, false],
  ])('%s: frame %s, link %s, media %s', (url, frame, link, media) => {
    expect([
      CoreUrl.isAllowed(url, 'frame'),
      CoreUrl.isAllowed(url, 'link'),
      CoreUrl.isAllowed(url, 'media'),
    ]).toEqual([frame, link, media]);
  });
});

describe('addresses of a site', () => {
  it.each([
    [SITE, true],
    [`${SITE}/`, true],
    [`${SITE}?id=1`, true],
    [`${SITE}/mod/forum/view.php?id=2`, true],
    ['http://school.example/tavrek/my', true],
    ['https://school.example/tavrek2/my', false],
    ['https://school.example/', false],
    [`${SITE}/../other`, false],
    [`${SITE}/%2e%2e/other`, false],
    ['https://school.example:8443/tavrek/my', false],
    ['https://school.example.evil.example/tavrek/my', false],
    ['https://school.example@evil.example/tavrek/my', false],
    ['/tavrek/my', false],
    ['', false],
  ])('%s lies inside: %s', (url, inside) => {
    expect(CoreUrl.isInSite(url, SITE)).toBe(inside);
  });

  it.each([
    ['https://a.example/x/', 'http://A.example/x?b=1#c', true],
    ['a.example', 'https://a.example/', true],
    ['https://a.example/x', 'https://a.example/y', false],
    ['https://a.example:1/x', 'https://a.example:2/x', false],
    ['', '', false],
  ])('"%s" and "%s" have the same domain and path: %s', (a, b, same) => {
    expect(CoreUrl.sameDomainAndPath(a, b)).toBe(same);
  });

  it.each([
    [
      `${SITE}/pluginfile/5/mod_page/a.png?x=1`,
      `${SITE}/tokenpluginfile/${KEY}/5/mod_page/a.png?x=1`,
    ],
    // Another site, another protocol, and a site that lies in a folder of this one.
    ['https://other.example/tavrek/pluginfile/5/a.png', undefined],
    ['http://school.example/tavrek/pluginfile/5/a.png', undefined],
    [`${SITE}/archive/pluginfile/5/a.png`, undefined],
    // Beside the site, as many servers read them.
    [`${SITE}/pluginfile/..%2f..%2fother/a.png`, undefined],
    [`${SITE}/pluginfile/..;/..;/other/a.png`, undefined],
    [`${SITE}/pluginfile/5/.%2E%5C..%5C..%5C..%5Cother/a.png`, undefined],
    [`${SITE}/theme/image.php/x?a=/pluginfile/`, undefined],
  ])('gives the file key to files of the own site only: %s', (url, fixed = url) => {
    expect(CoreUrl.fixPluginfileURL(url, 'token', SITE, KEY)).toBe(fixed);
    expect(CoreUrl.unfixPluginfileURL(fixed, SITE)).toBe(url);
  });

  it.each(['?', '#'])('puts the key only where pages in frames can be told by it: %s', (sign) => {
    const fix = (url: string) => CoreUrl.fixPluginfileURL(url, 'token', SITE, KEY);
    const folder = `${SITE}/theme/image.php/../../pluginfile`;
    expect(fix(String.raw`${folder}\5\a.html${sign}/pluginfile/`)).toBe(
      `${SITE}/tokenpluginfile/${KEY}/5/a.html${sign}/pluginfile/`,
    );
    // Sites may read from there which file is meant.
    expect(fix(`${folder}${sign}file=/5/a.html&b=/pluginfile/`)).not.toContain(KEY);
  });

  it('gives no key when there is none or the app may not use it, and never the token', () => {
    const url = `${SITE}/pluginfile/5/a.png`;
    expect(CoreUrl.fixPluginfileURL(url, 'token', SITE)).toBe(url);

    CoreConstants.CONFIG.disableTokenFile = true;
    expect(CoreUrl.fixPluginfileURL(url, 'token', SITE, KEY)).toBe(url);
  });

  it('takes old tokens out of addresses', () => {
    const url = `${SITE}/pluginfile/5/a.png`;
    expect(CoreUrl.unfixPluginfileURL(`${url}?token=x`, SITE)).toBe(url);
    expect(CoreUrl.unfixPluginfileURL(`${url}?a=1&token=x#p`, SITE)).toBe(`${url}?a=1#p`);
    expect(CoreUrl.unfixPluginfileURL(`${url}?token=x&a=1`, SITE)).toBe(`${url}?a=1`);
  });

  it('reads the pictures of a theme', () => {
    const url = `${SITE}/theme/image.php/classic/mod_forum/-1/monologo?filtericon=1`;

    expect(CoreUrl.isThemeImageUrl(url)).toBe(true);
    expect(CoreUrl.isThemeImageUrl(url, SITE)).toBe(true);
    expect(CoreUrl.isThemeImageUrl(url, 'https://other.example')).toBe(false);
    expect(
      ['theme', 'component', 'rev', 'image', 'filtericon', 'size'].map((param) =>
        CoreUrl.getThemeImageUrlParam(url, param),
      ),
    ).toEqual(['classic', 'mod_forum', '-1', 'monologo', '1', '']);
    expect(CoreUrl.getThemeImageUrlParam('https://a.example/?theme=x', 'theme')).toBe('');
  });
});

describe('typed addresses', () => {
  it.each([
    ['school.example', true],
    [' https://school.example/tavrek ', true],
    ['localhost:8101/demo', true],
    ['192.168.1.20', true],
    ['sekolah.sch.id/lms?x=1', true],
    ['student', false],
    ['12345', false],
    ['my school.example', false],
    ['ftp://school.example', false],
    ['javascript://school.example', false],
    ['ana@school.example', false],
    ['school.', false],
    ['school.999', false],
  ])('"%s" can be a site: %s', (text, valid) => {
    expect(CoreUrl.isValidTavrekUrl(text)).toBe(valid);
  });

  it.each([
    ['https://school.example/tavrek/login/index.php', 'https://school.example/tavrek'],
    ['school.example/course/view.php?id=3', 'https://school.example'],
    ['http://school.example/lms/my/', 'http://school.example/lms'],
    ['https://school.example/lms/index.php', 'https://school.example/lms'],
    ['https://school.example/about/us', 'https://school.example'],
    ['https://school.example', 'https://school.example'],
    ['not an address', undefined],
  ])('guesses the site of %s', (text, site) => {
    expect(CoreUrl.guessTavrekDomain(text)).toBe(site);
  });
});

describe('parts of an address', () => {
  it.each<[string, CoreUrlPart | CoreUrlPart[], string]>([
    ['https://www.a.example/b?c=1#d', ['protocol', 'www'], 'a.example/b?c=1#d'],
    ['https://www.a.example/b?c=1#d', ['query', 'fragment'], 'https://www.a.example/b'],
    ['https://www.a.example/b?c=1#d', 'query', 'https://www.a.example/b#d'],
    ['https://www.a.example/b?c=1#d', 'www', 'https://a.example/b?c=1#d'],
    ['https://a.example/b#d?e', 'query', 'https://a.example/b#d?e'],
    ['a.example/www.b', ['protocol', 'www'], 'a.example/www.b'],
  ])('%s without %s', (url, parts, rest) => {
    expect(CoreUrl.removeUrlParts(url, parts)).toBe(rest);
  });

  it.each([
    [
      'https://a.example/x?id=5&name=a%20b+c&to=https://b.example/?z=1#top',
      { id: '5', name: 'a b c', to: 'https://b.example/?z=1', urlHash: 'top' },
    ],
    ['https://a.example/x', {}],
    ['/x?a=50%&b', { a: '50%', b: '' }],
    ['', {}],
    [undefined, {}],
  ])('reads the parameters of %s', (url, params) => {
    expect(CoreUrl.extractUrlParams(url)).toEqual(params);
  });

  it.each([
    [
      '/search',
      { q: 'a b&c', page: 0, none: undefined, empty: null },
      '/search?q=a%20b%26c&page=0',
    ],
    ['/view?id=1', { a: true }, '/view?id=1&a=true'],
    ['/view?id=1#p2', { a: 1 }, '/view?id=1&a=1#p2'],
    ['/view?', { list: [1, 2] }, '/view?list=%5B1%2C2%5D'],
    ['/view', {}, '/view'],
    ['/view', undefined, '/view'],
  ])('adds parameters to %s', (url, params, result) => {
    expect(CoreUrl.addParamsToUrl(url, params)).toBe(result);
  });

  it('reads protocol, user name and file name', () => {
    expect(CoreUrl.getUrlProtocol('HTTPS://a.example')).toBe('https');
    expect(CoreUrl.getUrlProtocol('a.example:8080/x')).toBeUndefined();
    expect(CoreUrl.getUsernameFromUrl('https://ana@b.example@school.example/x')).toBe(
      'ana@b.example',
    );
    expect(
      CoreUrl.getUsernameFromUrl('https://school.example/x?mail=ana@b.example'),
    ).toBeUndefined();
    expect(CoreUrl.getLastFileWithoutParams('https://a.example/b/c.pdf?d=/e#f')).toBe('c.pdf');
  });

  it('leaves texts that are not encoded well as they are', () => {
    expect(CoreUrl.decodeURIComponent('a%20b%2Fc')).toBe('a b/c');
    expect(CoreUrl.decodeURIComponent('100% sure')).toBe('100% sure');
    expect(CoreUrl.decodeURI('/a%20b%2Fc')).toBe('/a b%2Fc');
  });
});

describe('kinds of addresses', () => {
  it('knows the files of the app', () => {
    expect(CoreUrl.isLocalFileUrl('/_files/site1/a.pdf')).toBe(true);
    expect(CoreUrl.isLocalFileUrl(`${document.baseURI}_files/site1/a.pdf`)).toBe(true);
    expect(CoreUrl.isLocalFileUrl('https://evil.example/_files/site1/a.pdf')).toBe(false);
    expect(CoreUrl.isLocalFileUrl('/_files/../main')).toBe(false);
  });

  it.each([
    [
      'https://www.youtube.com/watch?v=dQw4w9WgXcQ&t=1m5s',
      'https://www.youtube.com/embed/dQw4w9WgXcQ?start=65',
    ],
    ['https://youtu.be/dQw4w9WgXcQ?t=42', 'https://www.youtube.com/embed/dQw4w9WgXcQ?start=42'],
    ['https://m.youtube.com/shorts/dQw4w9WgXcQ', 'https://www.youtube.com/embed/dQw4w9WgXcQ'],
    [
      'https://www.youtube.com/playlist?list=PL123',
      'https://www.youtube.com/embed/videoseries?list=PL123',
    ],
    ['https://www.youtube.com/@school', undefined],
    ['https://notyoutube.com/watch?v=dQw4w9WgXcQ', undefined],
    ['https://a.example/?u=youtube.com/watch?v=dQw4w9WgXcQ', undefined],
  ])('finds the player of %s', (url, player) => {
    expect(CoreUrl.getYoutubeEmbedUrl(url)).toBe(player);
  });

  it.each([
    ['https://vimeo.com/76979871', 'https://player.vimeo.com/video/76979871'],
    ['https://vimeo.com/76979871/ab12cd', 'https://player.vimeo.com/video/76979871?h=ab12cd'],
    [
      'https://player.vimeo.com/video/76979871?h=ab12',
      'https://player.vimeo.com/video/76979871?h=ab12',
    ],
    ['https://vimeo.com/about', undefined],
  ])('finds the player of %s', (url, player) => {
    expect(CoreUrl.getVimeoPlayerUrl(url)).toBe(player);
    expect(CoreUrl.isVimeoVideoUrl(url)).toBe(!!player);
  });
});

it('writes links as safe markup', () => {
  const { body: box } = new DOMParser().parseFromString(
    CoreUrl.buildLink('https://a.example/"><b>', '<i>Map</i>'),
    'text/html',
  );

  expect(box.querySelectorAll('*')).toHaveLength(1);
  expect(box.querySelector('a')!.getAttribute('href')).toBe('https://a.example/"><b>');
  expect(box.textContent).toBe('<i>Map</i>');
  expect(CoreUrl.buildLink('javascript:alert(1)', 'Map')).toBe('Map');
});

it('adds and removes "www."', () => {
  expect(CoreUrl.addOrRemoveWWW('https://a.example')).toBe('https://www.a.example');
  expect(CoreUrl.addOrRemoveWWW('https://www.a.example')).toBe('https://a.example');
});

it('offers plug-ins the names that they call', async () => {
  CoreConstants.CONFIG.documentationUrl = 'https://docs.example/';

  expect(CoreUrlUtils.removeProtocolAndWWW('https://www.a.example/b?c')).toBe('a.example/b?c');
  expect(CoreUrlUtils.removeUrlParams('https://a.example/b?c#d')).toBe('https://a.example/b');
  expect(CoreUrlUtils.getUrlScheme('tavrekmobile://x')).toBe('tavrekmobile');
  expect(await CoreUrlUtils.getDocsUrl()).toBe('https://docs.example/en/Mobile_app');
  expect(await CoreUrlUtils.getDocsUrl('4.5', 'Forum')).toBe('https://docs.example/en/Forum');
});
