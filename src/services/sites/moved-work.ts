import { hasUnsavedInput } from '@/platform/unsaved-input';
import { CoreStorage } from '@/services/config/storage';
import { CoreDb } from '@/services/db/db';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { countUnsent } from '@/services/sync/left-unsent';
import { TABLE } from '@/services/sync/offline-table';
import { CoreText } from '@/services/text/text';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { nameOf } from './site-links';
import { CoreSites } from './sites';
import { getStoredSite, type StoredSite, updateStoredSite } from './stored-sites';

/** The address to which an account's work doesn't go, as its author has said. */
const REFUSED = 'work_stays_from';
/** So many things the question names. */
const NAMED = 3;
const LONGEST_NAME = 60;

/** The questions that are open, by account and address: nobody is asked twice at once. */
const questions = new Map<string, Promise<boolean | undefined>>();

/**
 * Whether what somebody has written for a site may go to another address. Any site can say that it has moved to that of another:
 * only the author knows whether that is so.
 *
 * They are asked when they sign in, or in the account that they use meanwhile (`usedId`), there only once.
 */
export async function mayMoveWork(
  { id, siteUrl }: Pick<StoredSite, 'id' | 'siteUrl'>,
  to: string,
  usedId?: string,
): Promise<boolean> {
  const count = await countUnsent(id);
  if (!count) {
    return true;
  }
  const store = CoreStorage.forSite({ id });
  if (usedId) {
    const isThere = CoreSites.isCurrentSite(usedId) && !hasUnsavedInput();
    if (!isThere || (await store.get(REFUSED)) === to) {
      return false;
    }
  }

  const key = `${id} ${to}`;
  const question = questions.get(key) ?? ask(id, siteUrl, to, count);
  questions.set(key, question);
  const isAgreed = await question.finally(() => questions.delete(key));
  const present = await getStoredSite(id);
  if (present && CoreUrl.sameDomainAndPath(present.siteUrl, to)) {
    // They have agreed in another tab meanwhile.
    return true;
  }
  if (isAgreed === undefined) {
    return false;
  }
  await (isAgreed ? store.remove(REFUSED) : store.set(REFUSED, to));
  if (isAgreed && id === usedId) {
    // They may have to sign in there first, and aren't asked once more then.
    await updateStoredSite(id, { siteUrl: to });
  }

  return isAgreed;
}

/**
 * The question comes by itself, maybe just when somebody taps or types: only a button answers it. Nothing when the browser has
 * closed it all the same.
 */
async function ask(
  id: string,
  from: string,
  to: string,
  count: number,
): Promise<boolean | undefined> {
  const names = await getNames(id);
  const paragraphs = [
    [Translate.instant('core.sitemoved', { from: nameOf(from), to: nameOf(to) })],
    [
      Translate.instant('core.unsentthere', { count }),
      ...names.map((name) => `“${escapeMarkup(name)}”`),
    ],
    [Translate.instant('core.sendtomoved')],
  ];

  let answer: boolean | undefined;
  const dialog = await CoreDomUtils.showAlertWithOptions({
    message: paragraphs.map((lines) => `<p>${lines.join('<br>')}</p>`).join(''),
    comesUnasked: true,
    buttons: [
      { text: Translate.instant('core.dontsend'), handler: () => (answer = false) },
      { text: Translate.instant('core.send'), handler: () => (answer = true) },
    ],
  });
  await dialog.onDidDismiss();

  return answer;
}

/** How people know what they have written: by its title, else by how it begins. */
async function getNames(id: string): Promise<string[]> {
  const rows = await CoreDb.site(id).select<{ data: string }>(
    `select data from ${TABLE} order by rowid`,
  );
  const names = rows.map(({ data }) => {
    const { title, subject, concept, name, content, text, message } = Object(JSON.parse(data));
    const known = [title, subject, concept, name, content, text, message];
    const found = known.find((value) => value && typeof value === 'string') ?? '';
    const words = CoreText.cleanTags(found, { singleLine: true });

    return words.length > LONGEST_NAME ? `${words.slice(0, LONGEST_NAME)}…` : words;
  });

  return [...new Set(names)].filter(Boolean).slice(0, NAMED);
}
