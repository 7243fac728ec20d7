import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreError } from '@/services/errors/errors';
import { CoreTaskQueue } from '@/services/util/task-queue';

const CURRENT_LANGUAGE = 'current_language';
const RIGHT_TO_LEFT = /^(ar|ckb|dv|fa|he|ps|sd|ug|ur|yi)\b/;

/** The language of the app. */
@Injectable({ providedIn: 'root' })
export class CoreLangProvider {
  private readonly translate = inject(TranslateService);
  private readonly changes = new CoreTaskQueue();

  /** Starts with the language that was chosen, else with one of the browser's, else with the default one. */
  async initialize(): Promise<void> {
    const { default_lang: defaultLanguage, forcedefaultlanguage: isForced } = CoreConstants.CONFIG;
    const usual = (!isForced && this.findBrowserLanguage()) || defaultLanguage;

    // Few people choose another language, so its texts load while the settings open.
    const [chosen] = await Promise.all([
      isForced ? usual : CoreConfig.getAtStart(CURRENT_LANGUAGE, usual),
      this.apply(usual),
    ]);
    if (chosen !== usual && this.isOffered(chosen)) {
      await this.apply(chosen);
    }
  }

  /** Loads the texts that stand in for missing ones. Every language has all of the app's own, so nobody waits for it. */
  loadFallbacks(): void {
    this.translate.setFallbackLangs([CoreConstants.CONFIG.default_lang, 'en']);
  }

  async getCurrentLanguage(): Promise<string> {
    return this.translate.getCurrentLang() ?? CoreConstants.CONFIG.default_lang;
  }

  /** Switches the app's texts and remembers the choice. Fails when the language can't be loaded. */
  async changeCurrentLanguage(code: string): Promise<void> {
    await this.changes.run(async () => {
      if (!this.isOffered(code)) {
        throw new CoreError(`The app has no language "${code}"`);
      }
      await this.apply(code);
      await CoreConfig.set(CURRENT_LANGUAGE, code);
    });
  }

  private async apply(code: string): Promise<void> {
    await firstValueFrom(this.translate.use(code));

    document.documentElement.lang = code;
    document.documentElement.dir = RIGHT_TO_LEFT.test(code) ? 'rtl' : 'ltr';
  }

  private isOffered(code: string): boolean {
    return code in CoreConstants.CONFIG.languages;
  }

  /** The first of the browser's languages that the app has, if only as another region speaks it. */
  private findBrowserLanguage(): string | undefined {
    const offered = Object.keys(CoreConstants.CONFIG.languages);

    // Old phones still call Indonesian "in".
    return Intl.getCanonicalLocales([...navigator.languages])
      .map((locale) => {
        const [language] = locale.split('-');

        return (
          [locale.toLowerCase(), language].find((code) => offered.includes(code)) ??
          offered.find((code) => code.startsWith(`${language}-`))
        );
      })
      .find(Boolean);
  }
}

export const CoreLang = makeSingleton(CoreLangProvider);
