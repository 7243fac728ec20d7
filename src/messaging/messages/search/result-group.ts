import { signal } from '@angular/core';

import type { AddonMessagesMessageResult, AddonMessagesUserResult } from '../messages.contract';

export type ResultType = 'contacts' | 'noncontacts' | 'messages';

/** Somebody who was found, or a message with somebody. */
export interface SearchResult {
  /** Tells it from the others of its group. */
  key: number;
  /** The person's. */
  id: number;
  fullname: string;
  profileimageurl?: string;
  isonline?: boolean;
  showonlinestatus?: boolean;
  isblocked: boolean;
  conversationid?: number;
  lastmessage?: string;
  lastmessagedate?: number;
  sentfromcurrentuser?: boolean;
}

/** The results of one kind, in the order in which the site gave them. */
export class ResultGroup {
  readonly results = signal<SearchResult[]>([]);
  readonly canLoadMore = signal(false);
  readonly loadingMore = signal(false);

  constructor(
    readonly type: ResultType,
    readonly titleString: string,
  ) {}

  add(results: SearchResult[], canLoadMore: boolean, isNew: boolean): void {
    this.results.update((former) => (isNew ? results : [...former, ...results]));
    this.canLoadMore.set(canLoadMore);
  }

  /** Each result stays the same record: by it the page knows which one is open. */
  setBlocked(userId: number, isblocked: boolean): void {
    this.results.update((results) =>
      results.map((result) =>
        result.id === userId ? Object.assign(result, { isblocked }) : result,
      ),
    );
  }
}

export const fromUser = (user: AddonMessagesUserResult): SearchResult => ({
  ...user,
  key: user.id,
});

export const fromMessage = (message: AddonMessagesMessageResult): SearchResult => ({
  ...message,
  key: message.messageid,
  id: message.userid,
});
