import { CoreEvents } from '@/services/events/events';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import type { CoreSiteBranding } from './branding.contract';
import { ZelmarBasicBrandingHandler } from './branding-handler';
import { CoreStyles } from './styles';

const configWith = (tool_mobile_branding?: CoreSiteBranding) =>
  ({ tool_mobile_branding }) as CoreSitePublicConfigRecord;

const styleOf = (branding?: CoreSiteBranding) =>
  ZelmarBasicBrandingHandler.getStyle(CoreStyles.TMP_SITE_ID, configWith(branding));

describe('Branding', () => {
  it('sets all that follows from a colour', async () => {
    expect(await styleOf({ brandingColors: { primary: '#0e5a69' } })).toBe(
      ':root{--primary: #0e5a69;--ion-color-primary: #0e5a69;--ion-color-primary-base: #0e5a69;' +
        '--ion-color-primary-rgb: 14, 90, 105;' +
        '--primary-contrast: white;--ion-color-primary-contrast: white;' +
        '--ion-color-primary-contrast-rgb: 255, 255, 255;' +
        '--primary-tint: #2b6e7b;--ion-color-primary-tint: #2b6e7b;' +
        '--primary-shade: #0c4f5c;--ion-color-primary-shade: #0c4f5c;}',
    );
  });

  it.each<[string, CoreSiteBranding | undefined, string]>([
    ['nothing', undefined, ''],
    ['an empty colour', { brandingColors: { text: '' } }, ''],
    ['a style sheet alone', { customCSS: 'p{color:red}' }, 'p{color:red}'],
    [
      'a header with a text colour of its own, which wins',
      { brandingColors: { headertoolbartext: '#ff0', headertoolbarbackground: '#000' } },
      ':root{--core-header-toolbar-background: #000;--core-header-toolbar-color: white;' +
        '--core-header-toolbar-color: #ff0;}',
    ],
  ])('takes %s', async (_, branding, style) => {
    expect(await styleOf(branding)).toBe(style);
  });
});

describe('Styles', () => {
  const shown = () =>
    [...document.head.querySelectorAll('style')]
      .map(({ textContent }) => textContent)
      .filter((text) => text.startsWith('/*test*/'));
  const settled = () => new Promise((resolve) => setTimeout(resolve));

  it('follow the site in use, and never stay for another', async () => {
    const accounts = new TestAccounts();
    let first = '';
    const slow = Promise.withResolvers<void>();
    CoreStyles.registerStyleHandler({
      name: 'test',
      priority: 1,
      isEnabled: async () => true,
      getStyle: async (siteId, config) => {
        if (siteId === first) {
          await slow.promise;
        }
        return `/*test*/${config?.sitename ?? siteId}`;
      },
    });
    await CoreStyles.initialize();

    const config = { sitename: 'School' } as CoreSitePublicConfigRecord;
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_CHECKED, { config });
    await settled();
    expect(shown()).toEqual(['/*test*/School']);
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_UNCHECKED, { loginSuccessful: false });
    expect(shown()).toEqual([]);

    first = await accounts.signIn('https://first.example');
    const second = await accounts.signIn('https://second.example');
    // The first one's style arrives too late.
    slow.resolve();
    await settled();
    expect(shown()).toEqual([`/*test*/${second}`]);

    await CoreSites.logout();
    expect(shown()).toEqual([]);
  });
});
