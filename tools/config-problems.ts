/*
 * Holds the settings in `config` against the forms they must have and the translation files under
 * `src`, and answers one line for each fault, or an empty list when there is none.
 */
import { globSync } from 'node:fs';
import { basename } from 'node:path';

import { config } from './config.ts';
import { OWN_LANGUAGES } from './texts.ts';

/** What is wrong in `config/env.json`, for people who have just made the app their own. */
export function findConfigProblems(): string[] {
  const { languages, default_lang: usual, customurlscheme, notificoncolor } = config;
  const translated = globSync('src/**/lang/*.json').map((file) => basename(file, '.json'));
  // Several folders may have a `de.json`, so the set makes that one line. Languages in
  // `OWN_LANGUAGES` may have texts without being listed.
  const unlisted = [...new Set(translated)].filter(
    (code) => !(code in languages) && !OWN_LANGUAGES.includes(code),
  );

  // No fault hides another: "pt-br" passes the first pattern, while "pt_BR" fails.
  return [
    ...Object.keys(languages)
      .filter((code) => !/^[a-z]{2,3}(-[a-z\d]{2,8})*$/.test(code))
      .map((code) => `"languages": "${code}" has to be a code such as "de" or "pt-br"`),
    ...unlisted.map((code) => `"languages": "${code}" is missing, which has texts in ${code}.json`),
    ...(usual in languages ? [] : [`"default_lang": "${usual}" isn't one of "languages"`]),
    ...(/^[a-z]+$/.test(customurlscheme)
      ? []
      : ['"customurlscheme": only small letters from a to z lead from browsers to the app']),
    ...(/^#[\da-f]{6}$/i.test(notificoncolor)
      ? []
      : ['"notificoncolor" has to be a colour such as "#0e5a69"']),
  ].map((problem) => `config/env.json, ${problem}`);
}
