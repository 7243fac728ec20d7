import { TranslateLoader, TranslationObject } from '@ngx-translate/core';
import { from } from 'rxjs';

/** Reads the texts of a language from the app's own files. */
export function createTranslateLoader(): TranslateLoader {
  return { getTranslation: (language) => from(loadTexts(language)) };
}

async function loadTexts(language: string): Promise<TranslationObject> {
  const response = await fetch(`./assets/lang/${language}.json`);
  if (!response.ok) {
    throw new Error(`The texts of "${language}" can't be read: ${response.status}`);
  }

  return response.json();
}
