import type { CoreFormFile } from '@/services/files/file-helper';
import { haveOtherFiles } from '@/services/files/file-lists';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { isLocalFile } from '@/services/util/local-file';
import type { ItemDraft, KeptItemDraft } from './item-draft';
import {
  guessFormer,
  hasOneList,
  joinFiles,
  knownTo,
  lacksSentFile,
  localFilesIn,
  toBeSent,
  type WithFiles,
  withOwnList,
} from './item-files';

/*
 * All versions of an item that somebody writes, and what each event makes of them. Nothing here waits, reads or stores: whatever
 * may happen can be tried in any order.
 */

/** What a form has, by the names of its fields. */
export type Fields = Record<string, unknown> & WithFiles;
type OnSite = Fields & { timemodified: number };

/** What somebody has begun to change, and when the site had that. */
export interface BuiltOn<Input = Fields> {
  filled: Input;
  timemodified: number;
}

/** What somebody has written, and the form doesn't show. */
export interface VersionAside<Input = Fields> {
  /** Beside a new item, it may be another one, which builds on a version of its own. */
  id?: string;
  base?: SentBase;
  input: Input;
  /** In milliseconds. */
  time: number;
  /** Drafts of a former version of the app don't tell it. */
  builtOn?: BuiltOn<Input>;
  /** Whether somebody has saved another new item instead. */
  isPutAside?: boolean;
  /** An older one: none takes the place of another. */
  aside?: VersionAside<Input>;
}

/** The version that the form doesn't show; people can have either. */
export interface OtherVersion<Input = Fields> extends VersionAside<Input> {
  kind: 'draft' | 'original' | 'changed';
}

/** It also says whether the site has had the files of a version before. */
export type SentBase = SiteChangeBase & { hasSameFiles?: boolean };

/** It never changes: each event makes the next one. */
export interface ItemVersions {
  /** Under which a new item is sent. Nothing where all versions are of the same item. */
  id?: string;
  /** What is in the form. */
  shown: Fields;
  /** What that builds on: all that differs from it is what somebody has written. */
  filled: Fields;
  /** The fields on which somebody has decided, be it for the same again. */
  decided: string[];
  /** The version of the site on which `filled` builds. */
  base: SentBase;
  /** What the site has, as far as it has told. */
  onSite?: OnSite;
  /** What the person has written besides. */
  aside?: VersionAside;
  /** Of a draft that has come back into the form: when it was written. */
  draftTime?: number;
  /** The files that the site had, and those that it may have from here; nothing while that isn't known. */
  formerFiles?: CoreFormFile[];
  /** Whether `filled` waits on this device. */
  isStored: boolean;
  /** Whether a slow site still has to tell what stands there without the draft. */
  isAwaited: boolean;
}

const NO_BASE: SiteChangeBase = { timemodified: 0, editid: '' };

/** Of an item of which nothing is known yet. */
export const versionsOf = (shown: Fields): ItemVersions => ({
  shown,
  filled: shown,
  decided: [],
  base: NO_BASE,
  isStored: false,
  isAwaited: false,
});

type Draft = Pick<
  ItemDraft<Fields>,
  'input' | 'base' | 'builtOn' | 'aside' | 'formerFiles' | 'isPutAside'
> & {
  /** Nothing for one that keeps that of its form, or still needs one. */
  id?: string;
};

/** What there is of an item when its form opens. */
export interface Found {
  /** Of a new item. */
  id?: string;
  /** By which the site knows the next changes as those of one person. */
  editid: string;
  /** What the form is to show. */
  input?: Fields;
  onSite?: OnSite;
  /** Where that counts, and not what the site has. */
  waiting?: Pick<CoreOfflineEntry, 'data' | 'files' | 'isUncertain' | 'formerAnswer'>;
  /** What was written and never saved. */
  draft?: ItemDraft<Fields>;
  isStored?: boolean;
  isAwaited?: boolean;
}

// What follows from the versions.

/** Whether there is something to save that is neither on the site nor on this device. */
export function isChanged(item: ItemVersions): boolean {
  const { shown, filled } = item;

  return (
    Object.keys(shown).some((name) => isOther(name, shown, filled)) ||
    // Somebody has decided for what the site had before: now that is a change.
    (!item.isStored && isOvertaken(item))
  );
}

/** Whether the site has something newer of which people can have either version. */
export const isOvertaken = (item: ItemVersions): boolean =>
  Object.keys(item.shown).some((name) => isOvertakenIn(name, item));

/** Whether the site has something newer in a field: something else than stands there, and than that builds on. */
const isOvertakenIn = (name: string, { shown, filled, base, onSite }: ItemVersions): boolean =>
  !!onSite &&
  name in onSite &&
  onSite.timemodified > base.timemodified &&
  // Those of others come to those that are there.
  !(name === 'files' && hasOneList(shown)) &&
  isOther(name, onSite, shown) &&
  isOther(name, onSite, filled);

/** The version that people can have in the place of the one in the form; of several, the one that they have to know of first. */
export function otherOf(item: ItemVersions): OtherVersion | undefined {
  const { filled, onSite, aside, draftTime } = item;
  if (isOvertaken(item)) {
    return { kind: 'changed', input: onSite!, time: onSite!.timemodified * 1000 };
  }
  if (aside) {
    return { kind: 'draft', ...aside };
  }

  return draftTime ? { kind: 'original', input: filled, time: draftTime } : undefined;
}

/** What a change builds on: the newest version of which the person knows. */
export function baseOf({ base, onSite }: ItemVersions): SentBase {
  return { ...base, timemodified: Math.max(base.timemodified, onSite?.timemodified ?? 0) };
}

/** What this device keeps of it, until it is saved. */
export function draftOf(item: ItemVersions, base = baseOf(item)): Draft {
  const { shown, filled, aside, formerFiles, isStored } = item;
  // What waits may have been sent by the time that somebody comes back to it.
  const waiting = isStored ? toBeSent(filled) : [];

  return {
    ...{ id: item.id, input: shown, base, builtOn: builtOnOf(item, base), aside },
    formerFiles: formerFiles && [...formerFiles, ...waiting],
  };
}

/** What is left of that once somebody has saved or given up what is in the form. */
export function leftOf(item: ItemVersions): Draft | undefined {
  const { aside, formerFiles } = item;
  const { id, base = NO_BASE } = isAnother(item) ? aside! : {};

  return aside && { ...aside, id, base, formerFiles: knownTo(aside.input, formerFiles) };
}

/** The same of the draft of a new item, where the page has ended while that was being saved. */
export function leftOfSaved({ id, aside, formerFiles }: ItemDraft<Fields>): Draft | undefined {
  const item = { ...versionsOf({}), id, aside, formerFiles };

  return leftOf({ ...item, aside: besideSaved(item) });
}

/** Whether what was put aside is another item than the one in the form. */
const isAnother = ({ id, aside }: ItemVersions): boolean => !!id && !!aside && aside.id !== id;

/** Whether the site has the files in the form already. */
function hasSameFiles(item: ItemVersions): boolean {
  const { shown, base, formerFiles } = item;
  const { files } = shown;

  return (
    // A version with other files may have reached the site, though its answer got lost.
    base.hasSameFiles !== false &&
    !!files &&
    !!formerFiles &&
    !localFilesIn(shown).length &&
    !haveOtherFiles(formerFiles, files)
  );
}

// What happens.

/** The form has something else by now. */
export const typed = (item: ItemVersions, shown: Fields, decided: string[] = []): ItemVersions => ({
  ...item,
  shown: withOwnList(shown),
  decided,
});

/** The form has got what it was to show. It may write the same in its own way: nobody has changed it by that. */
export function filledIn(item: ItemVersions, shown: Fields): ItemVersions {
  const untouched = Object.entries(shown).filter(
    ([name]) => !isOther(name, item.shown, item.filled),
  );
  const filled = { ...item.filled, ...Object.fromEntries(untouched) };

  return { ...item, shown: withOwnList(shown), filled: withOwnList(filled) };
}

/** It is known what was begun, or what is to be changed. What somebody has written before that stays. */
export function opened(
  { shown, filled, decided }: ItemVersions,
  { id, editid, input = {}, onSite, waiting, draft, isStored = false, isAwaited = false }: Found,
): ItemVersions {
  const { timemodified = draft?.base.timemodified ?? 0 } = onSite ?? {};
  const { hasSameFiles } = (draft?.base ?? {}) as Partial<SentBase>;
  const base = { timemodified, editid, hasSameFiles, ...begunOn(waiting?.data) };
  const formerFiles = waiting
    ? formerFilesOf(waiting, base, onSite)
    : (onSite?.files ?? (draft ? draft.formerFiles : []));
  const item = { id, shown, filled, decided, base, isStored, isAwaited };
  const next = {
    ...follow(join(item, filled.files, input), input),
    ...{ filled: withFields(filled, input), decided: [], formerFiles },
  };

  return onSite ? told(next, onSite) : next;
}

/**
 * A draft was found. Where the site has a newer version than it builds on, or somebody writes already, it is only offered; so is
 * another new item than that of the form.
 */
export function offered(
  item: ItemVersions,
  draft: KeptItemDraft<Fields>,
  isNewest: boolean,
): ItemVersions {
  const { shown, onSite } = item;
  const { timemodified } = draft.base;
  // Drafts of a former version of the app don't tell it.
  const known = draft.formerFiles ?? (onSite && guessFormer(onSite, timemodified, draft.input));
  // What still waits, and has never left, isn't there.
  const waiting = item.isStored ? toBeSent(item.filled) : [];
  const isHere = (file: CoreFormFile) =>
    lacksSentFile({ files: item.formerFiles }, [file]) &&
    !lacksSentFile({ files: waiting }, [file]);
  const former = known?.filter((file) => !isHere(file));
  const aside = joinAside(draft, former, onSite)!;
  const mayBeThere = localFilesIn({ files: former });
  const formerFiles = item.formerFiles && [...item.formerFiles, ...mayBeThere];
  const names = Object.keys(shown).filter((name) => name in aside.input);
  if (!names.some((name) => isOther(name, aside.input, shown))) {
    return { ...item, formerFiles, aside: aside.aside };
  }
  const next = { ...item, formerFiles, aside };
  const isShown = !isAnother(next) && (isNewest || timemodified >= item.base.timemodified);

  return isShown && !isChanged(item) ? bringBack(next) : next;
}

/** The site tells what it has. What nobody has touched here follows; of the rest, people can have either version. */
export function told(item: ItemVersions, onSite: OnSite): ItemVersions {
  const { filled, isStored, isAwaited } = item;
  const { timemodified } = baseOf(item);
  if (onSite.timemodified < timemodified && !isAwaited) {
    return item;
  }
  const former = item.formerFiles ?? guessFormer(onSite, timemodified, filled);
  const next: ItemVersions = {
    ...join(item, former, onSite),
    onSite: withOwnList(onSite),
    // What was sent from here may arrive later.
    formerFiles: [...(onSite.files ?? []), ...localFilesIn({ files: former })],
    isAwaited: false,
  };
  if (isStored || (onSite.timemodified === timemodified && !isAwaited)) {
    return next;
  }
  // A draft that was there before the site has told stays as it is: somebody may have emptied what is empty there.
  const isDraft = isAwaited && !!item.draftTime;

  return buildOn(isDraft ? next : follow(next, onSite));
}

/**
 * Somebody wants the other version in the form. What was there is kept. Whoever starts a new item without the draft writes
 * another one, which has the next id. So has a draft of a former version of the app, which didn't name it.
 */
export function switched(item: ItemVersions, now: number, nextId = item.id): ItemVersions {
  const { kind, time } = otherOf(item)!;
  if (kind === 'draft') {
    return bringBack(item, now, nextId);
  }
  if (kind === 'original') {
    const next = putAside(item, time);
    const { editid } = item.base;
    return nextId === item.id ? next : become(next, nextId, { timemodified: 0, editid });
  }
  const filled = withFields(item.shown, item.onSite!);

  return putAside({ ...item, filled, base: baseOf(item) }, now);
}

/** What somebody has written leaves the form, and is kept. */
export const putAside = (item: ItemVersions, time: number): ItemVersions => ({
  ...item,
  shown: item.filled,
  aside: asideOf(item, time, item.aside),
  draftTime: undefined,
  decided: [],
});

/** Somebody gives up the draft that the form doesn't show. */
export const forgotten = (item: ItemVersions): ItemVersions => ({
  ...item,
  aside: item.aside?.aside,
});

/** What is in the form leaves. It may arrive, though its answer gets lost. */
export const sent = (item: ItemVersions): ItemVersions => ({
  ...item,
  base: { ...item.base, ...('files' in item.shown && { hasSameFiles: hasSameFiles(item) }) },
  formerFiles: item.formerFiles && [...item.formerFiles, ...toBeSent(item.shown)],
});

/**
 * That is safe. Whoever goes on writing changes it. Of two versions, they have chosen one. A draft of which they didn't know yet
 * stays, and so does another item.
 */
export const saved = (item: ItemVersions, filled: Fields, isStored: boolean): ItemVersions => ({
  ...item,
  filled,
  decided: [],
  base: baseOf(item),
  aside: besideSaved(item),
  draftTime: undefined,
  // Once the site has answered, nothing else can arrive from here.
  formerFiles:
    isStored || !item.formerFiles
      ? item.formerFiles
      : [...item.formerFiles.filter((file) => !isLocalFile(file)), ...toBeSent(filled)],
  isStored,
  isAwaited: false,
});

/** What has waited doesn't any more: the site should have it. */
export const arrived = (item: ItemVersions): ItemVersions => ({
  ...item,
  isStored: false,
  formerFiles: item.formerFiles && [...item.formerFiles, ...toBeSent(item.filled)],
});

/** The form counts as filled with this, from now on. What somebody has written stays. */
export const refilled = (item: ItemVersions, filled: Fields): ItemVersions => ({
  ...item,
  filled,
  shown: isChanged(item) ? item.shown : filled,
});

/** Fields that nobody has touched follow. */
export function follow(item: ItemVersions, newer: Fields): ItemVersions {
  const { shown, filled, decided, formerFiles } = item;
  const isTouched = (name: string) =>
    decided.includes(name) ||
    isOther(name, shown, filled) ||
    (name === 'files' && lacksSentFile(shown, formerFiles));
  const followers = Object.entries(newer).filter(
    // The second one says where the files belong.
    ([name]) => !isTouched(name) && !(name === 'fileFields' && isTouched('files')),
  );
  const fields = Object.fromEntries(followers);

  return { ...item, shown: withFields(shown, fields), filled: withFields(filled, fields) };
}

// What these have in common.

/** What somebody has put aside, and stays when the item in the form is saved. */
function besideSaved(item: ItemVersions): VersionAside | undefined {
  const { id, aside } = item;
  const left = otherOf(item)?.kind === 'draft' && !isAnother(item) ? aside?.aside : aside;

  return left && id ? { ...left, isPutAside: true } : left;
}

/** From now on, the form has another item. Nothing is known of what the site has made of that. */
const become = (item: ItemVersions, id: string | undefined, base: SentBase): ItemVersions => ({
  ...item,
  ...{ id, base, onSite: undefined, isStored: false },
});

/** Puts the last draft into the form. What somebody has written there since is one, too. */
function bringBack(item: ItemVersions, now = 0, nextId = item.id): ItemVersions {
  const { shown } = item;
  const { id = nextId, base, input, time, builtOn, aside } = item.aside!;
  const next = {
    ...(isAnother(item) ? become(item, id, base?.editid ? base : item.base) : item),
    shown: withFields(shown, input),
    aside: isChanged(item) ? asideOf(item, now, aside) : aside,
    draftTime: time,
    decided: [],
  };
  const { onSite } = next;
  const isOlder = !!onSite && !!builtOn && builtOn.timemodified < onSite.timemodified;
  if (item.isStored || !isOlder) {
    return next;
  }
  // As if it had been in the form when the site told of the newer version.
  const { filled, timemodified } = builtOn;
  const former = {
    ...{ ...next, filled: withFields(item.filled, filled), base: { ...item.base, timemodified } },
    onSite: undefined,
  };
  const merged = told(former, onSite);

  return isChanged(merged) ? merged : { ...merged, draftTime: undefined };
}

const asideOf = (item: ItemVersions, time: number, aside?: VersionAside): VersionAside => ({
  ...{ id: item.id, base: item.base, input: item.shown },
  ...{ time, builtOn: builtOnOf(item), aside },
});

/** Without files in one list, which come together by `formerFiles`. */
function builtOnOf(item: ItemVersions, { timemodified } = baseOf(item)): BuiltOn {
  const { files, ...fields } = item.filled;

  return { filled: hasOneList(item.filled) ? fields : { ...fields, files }, timemodified };
}

/** From now on, what somebody writes changes what the site has, but for the fields in which they still have to decide. */
function buildOn(item: ItemVersions): ItemVersions {
  const settled = Object.entries(item.onSite!).filter(([name]) => !isOvertakenIn(name, item));

  return {
    ...item,
    filled: withFields(item.filled, Object.fromEntries(settled)),
    base: isOvertaken(item) ? item.base : baseOf(item),
  };
}

/** All versions have the files that came to the site since it had the `former` ones, and no longer those that went there. */
function join(
  item: ItemVersions,
  former: CoreFormFile[] | undefined,
  onSite: WithFiles,
): ItemVersions {
  const shown = joinFiles(item.shown, former, onSite);
  // Where people have either list, this tells that there are two.
  const filled = shown === item.shown ? item.filled : joinFiles(item.filled, former, onSite);

  const { aside } = item;

  return {
    ...item,
    ...{ shown, filled },
    aside: aside && joinAside(aside, knownTo(aside.input, former), onSite),
  };
}

function joinAside(
  draft: VersionAside | undefined,
  former: CoreFormFile[] | undefined,
  onSite: WithFiles | undefined,
): VersionAside | undefined {
  return (
    draft && {
      ...{ id: draft.id, base: draft.base, builtOn: draft.builtOn, time: draft.time },
      isPutAside: draft.isPutAside,
      input: joinFiles(draft.input, former, onSite),
      aside: joinAside(draft.aside, former, onSite),
    }
  );
}

/** Forms have no other fields than their own. What tells where files belong is worth nothing without these. */
function withFields(version: Fields, fields: Fields): Fields {
  const own = Object.entries(fields).filter(
    ([name]) => name in version && (name !== 'fileFields' || 'files' in fields),
  );

  return { ...version, ...Object.fromEntries(own) };
}

/** Whether two versions have something else in a field. */
const isOther = (name: string, a: Fields, b: Fields): boolean =>
  name === 'files'
    ? haveOtherFiles(a.files ?? [], b.files ?? [])
    : JSON.stringify(a[name]) !== JSON.stringify(b[name]);

/** What the data that waits builds on, where it says so. */
function begunOn(data: unknown): Partial<SentBase> {
  const { timemodified, editid, hasSameFiles } = (data ?? {}) as Partial<SentBase>;

  return editid ? { timemodified, editid, hasSameFiles } : {};
}

/** The files that the site had when somebody wrote what waits, and those that it may have from there. */
function formerFilesOf(
  { data, files, isUncertain, formerAnswer }: NonNullable<Found['waiting']>,
  { timemodified, hasSameFiles }: SentBase,
  onSite?: WithFiles & { timemodified: number },
): CoreFormFile[] | undefined {
  const guessed = hasSameFiles ? files : onSite && guessFormer(onSite, timemodified);
  const { formerFiles = guessed } = Object(data) as { formerFiles?: CoreFormFile[] };
  // What has never left isn't there: a file of others may have its name.
  const mayBeThere = isUncertain || formerAnswer ? toBeSent({ files }) : [];

  return formerFiles && [...formerFiles, ...mayBeThere];
}
