import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { AddonCalendar, AddonCalendarProvider } from './services/calendar';
import {
  AddonCalendarSync,
  AddonCalendarSyncProvider,
  type AddonCalendarSyncResult,
} from './services/sync';

const { NEW_EVENT_EVENT, EDIT_EVENT_EVENT, DELETED_EVENT_EVENT } = AddonCalendarProvider;
const { UNDELETED_EVENT_EVENT, NEW_EVENT_DISCARDED_EVENT } = AddonCalendarProvider;
const { AUTO_SYNCED, MANUAL_SYNCED } = AddonCalendarSyncProvider;

/** All that tells a screen with several events to read them again. */
const CHANGES = [
  NEW_EVENT_EVENT,
  EDIT_EVENT_EVENT,
  DELETED_EVENT_EVENT,
  UNDELETED_EVENT_EVENT,
  NEW_EVENT_DISCARDED_EVENT,
  AUTO_SYNCED,
  MANUAL_SYNCED,
] as const;

/**
 * Called as a screen is made, and until its end: calls back when events of the site have changed, unless the screen
 * `source` has found that out itself.
 */
export function onCalendarChange(
  source: string,
  siteId: string,
  callback: (change: Partial<AddonCalendarSyncResult>) => void,
): void {
  listen(
    [...CHANGES],
    (data) => {
      const change = data as Partial<AddonCalendarSyncResult>;
      if (change.source !== source) {
        callback(change);
      }
    },
    siteId,
  );
}

/**
 * Sends what waits on this device, and tells the other screens. When the person has asked for it, what was refused before
 * is tried again, and failures are shown.
 */
export async function syncFromScreen(
  source: string,
  siteId: string,
  isAsked: boolean,
): Promise<AddonCalendarSyncResult | undefined> {
  try {
    const result = await AddonCalendarSync.syncEvents(siteId, isAsked);
    if (result.warnings.length && isAsked) {
      void CoreDomUtils.showAlert(undefined, result.warnings[0]);
    }
    if (result.updated || result.warnings.length) {
      CoreEvents.trigger(MANUAL_SYNCED, { ...result, source }, siteId);
      void CoreUtils.ignoreErrors(AddonCalendar.updateSiteEventReminders(siteId));
    }
    return result;
  } catch (error) {
    if (isAsked) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
    }
    return undefined;
  }
}
