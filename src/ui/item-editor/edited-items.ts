import type { Observable } from 'rxjs';

import type { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';

/** What a change builds on; where items have files, also whether the site has those in the form. */
export type CoreEditBase<Input> = SiteChangeBase &
  (Input extends { files: unknown } ? { hasSameFiles: boolean } : object);

/** An item as the site has it. */
export type CoreItemOnSite<Input> = Partial<Input> & { timemodified: number };

/** What people fill in: a `FormGroup`. Where files belong to an item, they are its `files`. */
export interface CoreEditedForm<Input> {
  getRawValue(): Input;
  patchValue(input: Partial<Input>): void;
  readonly valueChanges: Observable<unknown>;
  markAsPristine?(): void;
  get?(name: string): { dirty: boolean } | null;
}

/** What an editor has to know of its items. */
export interface CoreEditedItems<Input, Data, Answer> {
  form: CoreEditedForm<Input>;
  /** How it is sent. It needs `getItemId`. */
  work: CoreOfflineWork<Data, Answer>;
  /** What sends it later. */
  sync: { component: string } & Partial<
    Pick<CoreActivitySync, 'announce' | 'canSave' | 'syncUnsent'>
  >;
  /** Names a new item, where its name has to say something. */
  createId?(): string;
  /** For what each person has only once, such as the answers on a page: of a draft and another text, they choose one. */
  isSingle?: boolean;
  /** What stands in the form for an item that waits, without its files; nothing where what the site has counts. */
  fill(data: Data): Partial<Input> | undefined;
  /**
   * What `getTitle`, `getText` and `canSave` of the work need to know, and isn't in the form by the same name: people can read
   * what they have begun also where its form is gone.
   */
  describe?(input: Input): Partial<Data>;
  /**
   * Sends what is in the form, or stores it. Answers nothing when the site refuses it; the form then keeps everything. For
   * what others can change too, the site gets the `base`, and the data that waits has it as well.
   */
  save(
    id: string,
    input: Input,
    base: CoreEditBase<Input>,
  ): Promise<CoreSendResult<Answer> | undefined>;
  /** What the site has now, where people can change that as well; nothing for what it doesn't have yet. */
  read?(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<CoreItemOnSite<Input> | undefined>;
  /** The same for a new item that the site has refused to change since it has it, where `read` tells nothing of that. */
  readRefused?(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<CoreItemOnSite<Input> | undefined>;
  /**
   * For a form that nobody has asked for, as it comes with its page: until somebody changes something there, what waits is sent.
   * Whoever opens a form to change what waits finds it here as long as they need, since the site may take no change later.
   */
  opensByItself?: boolean;
}
