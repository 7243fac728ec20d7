import { TranslateService } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';

import { getSingletonsInjector } from '@/platform/singleton';
import { textKeyOf } from '../handler';
import type { CoreSitePluginsPlugin } from '../siteplugins.contract';

let languageChanges: Subscription | undefined;
let sheets: HTMLStyleElement[] = [];

/** Adds the texts of these plug-ins to the app's own, in place of those of others. What a language lacks comes in English. */
export function showTexts(plugins: CoreSitePluginsPlugin[]): void {
  const translate = getSingletonsInjector().get(TranslateService);
  const show = (language: string) => {
    const own = Object.entries(translate.getTranslations(language) ?? {}).filter(
      ([key]) => !key.startsWith('plugin.'),
    );
    const added = plugins.flatMap((plugin) =>
      Object.entries({ ...plugin.lang?.['en'], ...plugin.lang?.[language] }).map(([name, text]) => [
        textKeyOf(plugin, name),
        text,
      ]),
    );
    translate.setCompiledTranslation(language, Object.fromEntries([...own, ...added]));
  };

  languageChanges?.unsubscribe();
  languageChanges = translate.onLangChange.subscribe(({ lang }) => show(lang));
  const language = translate.getCurrentLang();
  if (language) {
    show(language);
  }
}

/** The same for their style sheets. The developer's page knows them by their ids. */
export function showStyles(plugins: CoreSitePluginsPlugin[]): void {
  sheets.forEach((sheet) => sheet.remove());
  sheets = plugins
    .filter(({ styles }) => styles)
    .map(({ component, styles }) =>
      Object.assign(document.createElement('style'), {
        id: `siteplugin-${component}`,
        textContent: styles,
      }),
    );
  document.head.append(...sheets);
}
