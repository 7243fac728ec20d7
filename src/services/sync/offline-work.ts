import type { CoreFormFile } from '@/services/files/file-helper';
import type {
  SiteAnswerOf,
  SiteDone,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSentFile } from './sent-file';
import type { WriteJournal } from './write-journal';

/** One kind of thing that people send, such as replies in forums. Forms and synchronisation send it the same way. */
export interface CoreOfflineWork<Data, Answer = unknown> {
  /** Unique in the app: "mod_forum_reply". Unsent things are found by it, so it never changes. */
  name: string;
  /** Whether things of one group reach the site in the order in which they were written, as messages have to. */
  inOrder?: boolean;
  /**
   * Nobody loses anything when it never arrives, such as that somebody has looked at something. All else counts as work: people
   * read how much of it an account would lose.
   */
  isNoLoss?: boolean;
  /** Sends one. Everything that changes the site goes through `write`. */
  send(sending: CoreSending<Data>): Promise<Answer>;
  /** What people should know although it was sent, such as that only a part of it counts. */
  getRemark?(answer: Answer): string | undefined;
  /** What tells an unsent thing from others beside it, such as the subject of a post. */
  getTitle?(data: Data): string;
  /** What somebody has written, as markup, so that it can be read and copied after the site has refused it. */
  getText?(data: Data): string;
  /**
   * Whether the site takes what somebody has begun in an activity and never saved: a new thing, or the change of one. Where it
   * doesn't, the activity shows the draft, since nothing leads to its form any more.
   */
  canSave?(
    begun: { id: string; data: Data },
    cmId: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<boolean>;
  /**
   * How the site calls what it has made of a thing, for what people write in a `CoreItemEditor`. The device remembers it
   * then: drafts and open screens go on with what the site has.
   */
  getItemId?(answer: Answer, id: string): string | number | undefined;
  /**
   * For what is worth nothing without what came before, such as the pages of an attempt: things with the same answer, of
   * whatever kind, are synchronised one after the other. When one can't be sent, or is refused, those after it wait.
   */
  getSequence?(data: Data): string;
  /**
   * Brings what the site has answered before up to date, with `site.updateAnswers`: from then on, all screens have it among
   * what the site has. It may come twice, and after the site has told of the thing itself: so it sets, puts in by id and takes
   * out, and counts nothing blindly. When it fails, all that the site has answered expires.
   */
  updateAnswers?(sent: CoreSentThing<Data, Answer>): Promise<unknown>;
  /** How an item is deleted, where people can do so: see `deletionOf`. */
  deletion?: CoreItemDeletion;
  /**
   * For things without such a `deletion`: deletes what the site has made of a new one that somebody has given up, since its
   * answer got lost.
   */
  takeBack?(answer: Answer, givenUp: CoreSending<Data>): Promise<unknown>;
}

/** Names what the site has just taken. */
export interface CoreSentItem {
  site: CoreSite;
  /** What the site calls it, as a number where it has one. */
  id: number;
  /** Such as its activity's own id. */
  group: string;
}

export interface CoreSentThing<Data, Answer = unknown> extends CoreSentItem {
  /** The same as text, for what has no number. */
  name: string;
  data: Data;
  files: CoreSentFile[];
  isNew: boolean;
  /** What the site has answered. */
  answer: Answer;
  /** When the site took it, by its own clock, in seconds. */
  time: number;
}

/** How the site deletes an item: with a function that needs no more than the item's id. */
type CoreItemDeletion = {
  [Name in SiteFunctionName]: SiteAnswerOf<Name> extends SiteDone
    ? {
        [Id in keyof SiteParams<Name> & string]: Record<Id, number> extends SiteParams<Name>
          ? {
              /** Like that of a work: deletions that wait are found by it. */
              name: string;
              function: Name;
              /** What the site calls the item's id. */
              idName: Id;
              /** Takes the item out of what the site has answered before: see the same of works. */
              updateAnswers?(deleted: CoreSentItem): Promise<unknown>;
            }
          : never;
      }[keyof SiteParams<Name> & string]
    : never;
}[SiteFunctionName];

/** Any kind of work, where only its name and its order matter. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
export type CoreAnyOfflineWork = CoreOfflineWork<any>;

export interface CoreSending<Data> extends Pick<WriteJournal, 'write'> {
  site: CoreSite;
  id: string;
  data: Data;
  files: CoreFormFile[];
  /** Puts the files into a new draft area and answers its id; 0 without files. */
  uploadFiles(): Promise<number>;
}
