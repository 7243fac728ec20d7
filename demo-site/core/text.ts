export type Language = 'en' | 'id';

/** What the site says in both of its languages, or in one that needs no translation. */
export type Text = string | { en: string; id: string };

export function say(text: Text, language: Language): string {
  return typeof text === 'string' ? text : text[language];
}

/** The language of an `Accept-Language` header: the first that the site speaks. */
export function languageOf(header: string | undefined): Language {
  for (const entry of header?.split(',') ?? []) {
    const code = entry.trim().slice(0, 2).toLowerCase();
    if (code === 'en' || code === 'id') {
      return code;
    }
  }
  return 'en';
}
