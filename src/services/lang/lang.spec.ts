import { TestBed } from '@angular/core/testing';
import { TranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { of, throwError } from 'rxjs';

import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreLang } from './lang';
import { Translate } from './translate';

const TEXTS: Record<string, Record<string, string>> = {
  en: {
    'core.ok': 'OK',
    'test.onlyenglish': 'English',
    'test.by': 'By {{$a.name}}, {{ $a.time }}',
  },
  id: { 'core.ok': 'Oke', 'test.onlyindonesian': 'Indonesia' },
  ar: { 'core.ok': 'موافق' },
  'pt-br': { 'core.ok': 'OK' },
};

function useLanguages(browser: string[], config = {}): void {
  vi.spyOn(navigator, 'languages', 'get').mockReturnValue(browser);
  Object.assign(CoreConstants.CONFIG, {
    default_lang: 'id',
    forcedefaultlanguage: false,
    languages: {
      en: 'English',
      id: 'Bahasa Indonesia',
      ar: 'العربية',
      'pt-br': 'Português',
      xx: 'Broken',
    },
    ...config,
  });
}

describe('CoreLang', () => {
  beforeEach(() => {
    const getTranslation = (code: string) =>
      TEXTS[code] ? of(TEXTS[code]) : throwError(() => new Error('No such file'));
    TestBed.configureTestingModule({
      providers: provideTranslateService({
        loader: { provide: TranslateLoader, useValue: { getTranslation } },
      }),
    });
  });

  // Other tests write dates and names in the page's language.
  afterEach(() => {
    Object.assign(document.documentElement, { lang: '', dir: '' });
    Object.assign(CoreConstants.CONFIG, { default_lang: undefined });
  });

  it.each([
    [['fr', 'en-GB'], undefined, {}, 'en'],
    [['in-ID', 'en'], undefined, {}, 'id'],
    [['fr'], undefined, {}, 'id'],
    [['fr', 'pt-PT', 'en'], undefined, {}, 'pt-br'],
    [['en'], 'ar', {}, 'ar'],
    [['en'], 'nolonger', {}, 'en'],
    [['en'], 'ar', { forcedefaultlanguage: true }, 'id'],
  ])('with %j, the choice %s and %j starts in "%s"', async (browser, choice, config, expected) => {
    useLanguages(browser, config);
    if (choice) {
      await CoreConfig.set('current_language', choice);
    }

    await CoreLang.initialize();

    expect(await CoreLang.getCurrentLanguage()).toBe(expected);
  });

  it('switches texts, direction and the next start, but not to what it cannot load', async () => {
    useLanguages(['en']);
    await CoreLang.initialize();
    expect(Translate.instant('core.ok')).toBe('OK');

    await CoreLang.changeCurrentLanguage('ar');
    const { lang, dir } = document.documentElement;
    expect([Translate.instant('core.ok'), lang, dir]).toEqual(['موافق', 'ar', 'rtl']);

    vi.spyOn(console, 'warn').mockReturnValue();
    await expect(CoreLang.changeCurrentLanguage('xx')).rejects.toThrow();
    await expect(CoreLang.changeCurrentLanguage('../env')).rejects.toThrow();
    expect(await CoreLang.getCurrentLanguage()).toBe('ar');
    expect(await CoreConfig.get('current_language')).toBe('ar');
  });

  it('takes missing texts from the default language, then from English, and fills them', async () => {
    useLanguages(['ar']);
    await CoreLang.initialize();
    CoreLang.loadFallbacks();

    expect(Translate.instant('test.onlyindonesian')).toBe('Indonesia');
    expect(Translate.instant('test.onlyenglish')).toBe('English');
    expect(Translate.instant('test.by', { $a: { name: 'Sari $&', time: 5 } })).toBe(
      'By Sari $&, 5',
    );
    expect(Translate.instant('test.nowhere')).toBe('test.nowhere');
  });
});
