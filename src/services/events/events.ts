import { DestroyRef, inject, Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

/** Ends a subscription. */
export interface CoreEventObserver {
  off(): void;
}

type EventData<Name extends string> = Name extends keyof CoreEventsData
  ? CoreEventsData[Name]
  : Record<string, unknown>;

interface Listener {
  callback: (data: never) => void;
  siteId?: string;
}

/** Carries named events between services, handlers and screens. A site id limits an event to that site. */
@Injectable({ providedIn: 'root' })
export class CoreEventsProvider {
  readonly LOGIN = 'login';
  readonly LOGOUT = 'logout';
  readonly SITE_UPDATED = 'site_updated';
  readonly SITE_DELETED = 'site_deleted';
  /** Handlers of the site's plug-ins have come, changed or gone: open screens ask their delegates again. */
  readonly SITE_PLUGINS_LOADED = 'site_plugins_loaded';
  readonly SESSION_EXPIRED = 'session_expired';
  readonly SESSION_RENEWED = 'session_renewed';
  readonly PASSWORD_CHANGE_FORCED = 'password_change_forced';
  readonly SITE_POLICY_NOT_AGREED = 'site_policy_not_agreed';
  readonly SITE_POLICY_AGREED = 'site_policy_agreed';
  readonly PROFILE_INCOMPLETE = 'profile_incomplete';
  readonly LOGIN_SITE_CHECKED = 'login_site_checked';
  readonly LOGIN_SITE_UNCHECKED = 'login_site_unchecked';
  readonly COMPLETE_REQUIRED_PROFILE_DATA_FINISHED = 'complete_required_profile_data_finished';
  readonly APP_LAUNCHED_URL = 'app_launched_url';
  readonly LANGUAGE_CHANGED = 'language_changed';
  /** The user has just let the app show notifications. */
  readonly NOTIFICATIONS_ALLOWED = 'notifications_allowed';
  readonly NOTIFICATION_SOUND_CHANGED = 'notification_sound_changed';
  readonly SEND_ON_ENTER_CHANGED = 'send_on_enter_changed';
  readonly ORIENTATION_CHANGE = 'orientation_change';
  readonly FULL_SCREEN_CHANGED = 'full_screen_changed';
  readonly SELECT_COURSE_TAB = 'select_course_tab';
  readonly COURSE_STATUS_CHANGED = 'course_status_changed';
  readonly SECTION_STATUS_CHANGED = 'section_status_changed';
  readonly PACKAGE_STATUS_CHANGED = 'package_status_changed';
  readonly MANUAL_COMPLETION_CHANGED = 'manual_completion_changed';
  readonly ACTIVITY_DATA_SENT = 'activity_data_sent';
  readonly MAIN_HOME_LOADED = 'main_home_loaded';
  readonly IAB_LOAD_STOP = 'iab_load_stop';
  readonly IAB_MESSAGE = 'iab_message';
  readonly IAB_EXIT = 'iab_exit';

  private readonly listeners = new Map<string, Set<Listener>>();

  /** Calls back at every trigger of the event; with a site id, only at those of that site. */
  on<Name extends string>(
    eventName: Name,
    callback: (data: EventData<Name>) => void,
    siteId?: string,
  ): CoreEventObserver {
    const listener: Listener = { callback, siteId };
    const listeners = this.listeners.get(eventName) ?? new Set();
    this.listeners.set(eventName, listeners.add(listener));

    return { off: () => listeners.delete(listener) };
  }

  /** The same for several events; `off` ends all of them. */
  onMultiple<Name extends string>(
    eventNames: Name[],
    callback: (data: EventData<Name>) => void,
    siteId?: string,
  ): CoreEventObserver {
    const observers = [...new Set(eventNames)].map((name) =>
      this.on(name, callback as (data: EventData<typeof name>) => void, siteId),
    );

    return { off: () => observers.forEach((observer) => observer.off()) };
  }

  /** Tells all listeners, in the order in which they came. One that fails doesn't keep the event from the others. */
  trigger<Name extends string>(eventName: Name, data?: TriggerData<Name>, siteId?: string): void {
    const isRecord = data === undefined || (typeof data === 'object' && data !== null);
    const delivered = (
      isRecord ? { ...(data as object), ...(siteId && { siteId }) } : data
    ) as never;

    for (const listener of [...(this.listeners.get(eventName) ?? [])]) {
      if (listener.siteId && listener.siteId !== siteId) {
        continue;
      }
      try {
        listener.callback(delivered);
      } catch (error) {
        // The app's error handler reports it, after everybody has been told.
        queueMicrotask(() => {
          throw error;
        });
      }
    }
  }
}

/** The site id may be left out of the data: it comes with the trigger. */
type TriggerData<Name extends string> =
  EventData<Name> extends { siteId: string }
    ? Omit<EventData<Name>, 'siteId'> & { siteId?: string }
    : EventData<Name>;

export const CoreEvents = makeSingleton(CoreEventsProvider);

/**
 * The same as `CoreEvents.on`, for one event or several, while a component or directive is made: it ends with it, so there
 * is nothing to unsubscribe.
 *
 *     constructor() {
 *       listen(ACTIVITY_WORK_CHANGED, ({ instance }) => …, this.siteId);
 *     }
 */
export function listen<Name extends string>(
  eventNames: Name | Name[],
  callback: (data: EventData<Name>) => void,
  siteId?: string,
): void {
  const observer = CoreEvents.onMultiple([eventNames].flat() as Name[], callback, siteId);
  inject(DestroyRef).onDestroy(() => observer.off());
}
