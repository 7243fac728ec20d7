import { CoreNetwork } from '@/platform/network';
import {
  CoreCanceledError,
  CoreError,
  CoreSilentError,
  CoreWSError,
} from '@/services/errors/errors';
import { CoreUtils } from '@/services/util/utils';
import { CoreDomUtils } from './dom-utils';
import { CoreSupport } from './support';
import { CorePublicSupportConfig } from './support-config';

const shownText = () => document.querySelector('core-alert')?.textContent.trim();
const press = async (name: string) => {
  const find = () =>
    [...document.querySelectorAll('button')].find((button) => button.textContent.trim() === name);
  (await vi.waitUntil(find)).click();
};

describe('failures', () => {
  it.each([
    [
      'its own message',
      new CoreWSError({ message: 'The deadline is over.' }),
      'The deadline is over.',
    ],
    ['the default without one', new CoreError(), 'Error loading site.'],
    ['nothing when the user gave up', new CoreCanceledError('Really?'), undefined],
    ['nothing for a silent one', new CoreSilentError('In the background'), undefined],
  ])('show %s', async (_, error, text) => {
    const alert = await CoreDomUtils.showErrorModalDefault(error, 'Error loading site.');

    expect(shownText()?.replace(/\s*core\.ok$/, '')).toBe(text);
    await alert?.dismiss();
    expect(shownText()).toBeUndefined();
  });

  it('of an operation end its overlay and answer nothing', async () => {
    const result = CoreDomUtils.showOperationModals('Sending', false, async () => {
      expect(document.querySelector('core-loading-overlay')).not.toBeNull();
      throw new CoreError('Try again later.');
    });

    expect(await result).toBeUndefined();
    await vi.waitFor(() => expect(document.querySelector('core-loading-overlay')).toBeNull());
    await vi.waitFor(() => expect(shownText()).toContain('Try again later.'));
    await press('core.ok');
  });
});

it('offers the newer app when parts of this one are gone, also where a screen tells so in its place', async () => {
  const page = '<script type="module" src="main-next.js"></script>';
  const request = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(page));

  const error = new TypeError('Failed to fetch dynamically imported module: x.js');
  expect(CoreDomUtils.getErrorMessage(error)).toBe('core.partmissing');
  await vi.waitFor(() => expect(shownText()).toContain('core.appupdated'));
  await press('core.cancel');
  request.mockRestore();
});

it('offers to load the app again where Firefox never asks anew for a part that didn’t come', async () => {
  const page = '<script type="module" src="main-own.js"></script>';
  const request = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(page));
  const browser = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Firefox/153.0');
  const own = Object.assign(document.createElement('script'), { type: 'module' });
  own.setAttribute('src', 'main-own.js');
  document.head.append(own);

  const error = new TypeError('error loading dynamically imported module: x.js');
  void CoreDomUtils.showErrorModalDefault(error, 'Other');
  await vi.waitFor(() => expect(shownText()).toContain('core.partfailed'));
  await press('core.cancel');
  own.remove();
  request.mockRestore();
  browser.mockRestore();
});

it('shows a failure with ways out of its own', async () => {
  const openInBrowser = vi.fn();
  const alert = await CoreDomUtils.showErrorModal({
    title: 'No report',
    body: '<p>It has no columns.</p>',
    buttons: [
      { text: 'Back', role: 'cancel' },
      { text: 'Open in browser', role: 'confirm', handler: openInBrowser },
    ],
  });

  expect(shownText()).toMatch(/^No report\s*It has no columns\.\s*Back\s*Open in browser$/);
  await press('Open in browser');
  await alert!.onDidDismiss();
  expect(openInBrowser).toHaveBeenCalledOnce();
});

it('has no button ready for the keys that somebody presses when it comes unasked', async () => {
  const buttons = [{ text: 'No' }, { text: 'Yes' }];
  const alert = await CoreDomUtils.showAlertWithOptions({ buttons, comesUnasked: true });
  expect(document.activeElement?.localName).toBe('dialog');
  await alert.dismiss();
});

it('answers a question without choices with nothing, which nobody takes for a choice', async () => {
  const [answer] = await Promise.all([CoreDomUtils.showConfirm('Delete?'), press('core.ok')]);

  expect(answer).toBeUndefined();
});

const MEGABYTE = 1024 * 1024;

it.each([
  { size: 50 * MEGABYTE, total: true, limited: false, asks: false },
  { size: 500 * MEGABYTE, total: true, limited: false, asks: true },
  { size: MEGABYTE, total: true, limited: true, asks: false },
  { size: 5 * MEGABYTE, total: true, limited: true, asks: true },
  { size: 0, total: true, limited: true, asks: false },
  { size: 0, total: false, limited: false, asks: false },
  { size: 0, total: false, limited: true, asks: true },
])(
  'a download of $size bytes (limited: $limited) asks: $asks',
  async ({ limited, asks, ...size }) => {
    vi.spyOn(CoreNetwork, 'isNetworkAccessLimited').mockReturnValue(limited);
    const answer = CoreDomUtils.confirmDownloadSize(size);

    if (asks) {
      await Promise.all([
        expect(answer).rejects.toBeInstanceOf(CoreCanceledError),
        press('core.cancel'),
      ]);
    } else {
      await expect(answer).resolves.toBeUndefined();
    }
  },
);

it('contacts the support by e-mail, with subject and message but without secrets', async () => {
  const open = vi.spyOn(CoreUtils, 'openInBrowser').mockResolvedValue();
  const supportConfig = new CorePublicSupportConfig(
    {} as never,
    { supportemail: 'help@school.example' } as never,
  );
  await CoreSupport.contact({ supportConfig, subject: "Can't connect", message: 'token=abc123' });

  const url = new URL(open.mock.lastCall![0]);
  expect(url.pathname).toBe('help@school.example');
  expect(url.searchParams.get('subject')).toBe("Can't connect");
  expect(url.searchParams.get('body')).not.toContain('abc123');
});

it('helps with sizes and markup', () => {
  expect(
    [300, '300', '50%', '', undefined].map((size) => CoreDomUtils.formatPixelsSize(size)),
  ).toEqual(['300px', '300px', '50%', '', '']);
  expect(CoreDomUtils.removeElementFromHtml('<p>a<b class="x">b</b></p><b>c</b>', '.x')).toBe(
    '<p>a</p><b>c</b>',
  );
});
