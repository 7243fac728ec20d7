import type { Provider } from '@angular/core';

import { CORE_SITE_SCHEMAS, type CoreDbSchema } from '@/services/db/schema';

/** The events whose reminders follow them. */
export const REMINDED_EVENTS_TABLE = 'addon_calendar_reminded_events';
/** Which ids the site gave to events that were written without a connection. */
export const EVENT_IDS_TABLE = 'addon_calendar_event_ids';

const CALENDAR_SITE_SCHEMA: CoreDbSchema = {
  name: 'AddonCalendarProvider',
  version: 1,
  tables: [
    {
      name: REMINDED_EVENTS_TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'name', type: 'TEXT', notNull: true },
        { name: 'timestart', type: 'INTEGER', notNull: true },
        { name: 'isUsual', type: 'INTEGER', notNull: true },
        { name: 'reminderId', type: 'INTEGER' },
      ],
    },
  ],
};

const CALENDAR_OFFLINE_SITE_SCHEMA: CoreDbSchema = {
  name: 'AddonCalendarOfflineProvider',
  version: 1,
  tables: [
    {
      name: EVENT_IDS_TABLE,
      columns: [
        { name: 'offlineId', type: 'INTEGER', primaryKey: true },
        { name: 'eventId', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};

export const CALENDAR_TABLES: Provider = {
  provide: CORE_SITE_SCHEMAS,
  useValue: [CALENDAR_SITE_SCHEMA, CALENDAR_OFFLINE_SITE_SCHEMA],
  multi: true,
};
