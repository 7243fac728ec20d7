import { TranslateService } from '@ngx-translate/core';

import { makeSingleton } from '@/platform/singleton';

interface Texts {
  /** The text of the key, with the parameters in its placeholders: `{ $a: 3 }` fills `{{$a}}`. */
  instant(key: string, params?: Record<string, unknown>): string;
}

/** The app's texts. One that the language lacks comes in the default language, else in English, else as its key. */
export const Translate: Texts = makeSingleton(TranslateService);
