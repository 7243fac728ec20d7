import { Translate } from '@/services/lang/translate';

/** What a button with an icon alone is called: its action, with what that is done to, as in "Download: Chapter 2". */
export function nameAction(key: string, subject = ''): string {
  const action = Translate.instant(key, { $a: subject, name: subject });

  return !subject || action.includes(subject) ? action : `${action}: ${subject}`;
}
