import type { Provider } from '@angular/core';

import { CORE_SITE_SCHEMAS, type CoreDbSchema } from '@/services/db/schema';

/** The events whose reminders follow them. */
export const REMINDED_EVENTS_TABLE = 'addon_calendar_reminded_events';

const CALENDAR_SITE_SCHEMA: CoreDbSchema = {
  name: 'AddonCalendarProvider',
  version: 2,
  tables: [
    {
      name: REMINDED_EVENTS_TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'name', type: 'TEXT', notNull: true },
        { name: 'timestart', type: 'INTEGER', notNull: true },
        { name: 'isUsual', type: 'INTEGER', notNull: true },
        { name: 'reminderId', type: 'INTEGER' },
        { name: 'chosen', type: 'TEXT' },
      ],
    },
  ],
};

export const CALENDAR_TABLES: Provider = {
  provide: CORE_SITE_SCHEMAS,
  useValue: [CALENDAR_SITE_SCHEMA],
  multi: true,
};
