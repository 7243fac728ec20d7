import { Injectable } from '@angular/core';
import { combineLatest, from, map, NEVER, type Observable, of, startWith, switchMap } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { byPriority, CoreDelegate, type CoreDelegateHandler } from './delegate';

export enum CoreUserProfileHandlerType {
  LIST_ITEM = 'listitem',
  /** Beside the accounts in the user menu. */
  LIST_ACCOUNT_ITEM = 'listaccountitem',
  BUTTON = 'button',
}

/** Where somebody is shown. */
export enum CoreUserDelegateContext {
  SITE = 'site',
  COURSE = 'course',
  USER_MENU = 'user_menu',
}

/** Handlers change `badge`, `loading`, `hidden` and `spinner` in place. */
export interface CoreUserProfileDisplayData {
  icon?: string;
  /** The key of a text. */
  title: string;
  class?: string;
  hidden?: boolean;
  /** Disables a button while it works. */
  spinner?: boolean;
  showBadge?: boolean;
  badge?: string;
  /** The key of what screen readers say, with the badge as `$a`. */
  badgeA11yText?: string;
  loading?: boolean;
  action(
    event: Event,
    user: CoreUserProfileRecord,
    context: CoreUserDelegateContext,
    courseId?: number,
  ): void;
}

export interface CoreUserProfileHandler extends CoreDelegateHandler {
  priority?: number;
  type: CoreUserProfileHandlerType;
  /** Whether what it answers about a person stays true until the account or its site changes. */
  cacheEnabled?: boolean;
  isEnabledForContext(context: CoreUserDelegateContext, courseId?: number): Promise<boolean>;
  isEnabledForUser(
    user: CoreUserProfileRecord,
    context: CoreUserDelegateContext,
    courseId?: number,
  ): Promise<boolean>;
  getDisplayData(): CoreUserProfileDisplayData;
}

export interface CoreUserProfileEntry {
  type: CoreUserProfileHandlerType;
  data: CoreUserProfileDisplayData;
}

interface Place {
  user: CoreUserProfileRecord;
  context: CoreUserDelegateContext;
  courseId?: number;
}

/** What can be done with a person: entries of the user menu and of profiles. */
@Injectable({ providedIn: 'root' })
export class CoreUserDelegateService extends CoreDelegate<CoreUserProfileHandler> {
  /** The places for which all handlers have answered. */
  private readonly loaded = new Set<string>();
  private readonly keptAnswers = new Map<string, Promise<CoreUserProfileEntry[]>>();

  constructor() {
    super('CoreUserDelegate');
    this.enabledHandlers.subscribe(() => {
      this.loaded.clear();
      this.keptAnswers.clear();
    });
  }

  /** The entries for a person, highest priority first: those known at once, and again as more handlers answer. */
  getProfileHandlersFor(
    user: CoreUserProfileRecord,
    context: CoreUserDelegateContext,
    courseId?: number,
  ): Observable<CoreUserProfileEntry[]> {
    return this.enabledHandlers.pipe(
      switchMap((handlers) =>
        handlers ? this.collectEntries([...handlers.values()], { user, context, courseId }) : NEVER,
      ),
    );
  }

  /** Whether every handler has answered for the person. */
  areHandlersLoaded(userId: number, context: CoreUserDelegateContext, courseId?: number): boolean {
    return this.loaded.has(keyOf(userId, context, courseId));
  }

  private collectEntries(
    handlers: CoreUserProfileHandler[],
    place: Place,
  ): Observable<CoreUserProfileEntry[]> {
    const key = keyOf(place.user.id, place.context, place.courseId);
    this.loaded.delete(key);
    const answers = handlers
      .sort(byPriority)
      .map((handler) => from(this.getEntry(handler, place, key)).pipe(startWith(undefined)));

    return (answers.length ? combineLatest(answers) : of([])).pipe(
      map((entries) => {
        if (!entries.includes(undefined)) {
          this.loaded.add(key);
        }
        return entries.flatMap((entry) => entry ?? []);
      }),
    );
  }

  private getEntry(
    handler: CoreUserProfileHandler,
    place: Place,
    key: string,
  ): Promise<CoreUserProfileEntry[]> {
    if (!handler.cacheEnabled) {
      return this.askHandler(handler, place).catch(() => []);
    }

    const name = `${handler.name} ${key}`;
    const answer = this.keptAnswers.get(name) ?? this.askHandler(handler, place);
    this.keptAnswers.set(name, answer);

    return answer.catch(() => {
      this.keptAnswers.delete(name);
      return [];
    });
  }

  /** The handler's entry, or none when it has nothing for this person here. */
  private async askHandler(
    handler: CoreUserProfileHandler,
    { user, context, courseId }: Place,
  ): Promise<CoreUserProfileEntry[]> {
    const isEnabled =
      (await handler.isEnabledForContext(context, courseId)) &&
      (await handler.isEnabledForUser(user, context, courseId));

    return isEnabled ? [{ type: handler.type, data: handler.getDisplayData() }] : [];
  }
}

export const CoreUserDelegate = makeSingleton(CoreUserDelegateService);

function keyOf(userId: number, context: CoreUserDelegateContext, courseId?: number): string {
  return [userId, context, courseId].join(' ');
}
