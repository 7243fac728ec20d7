/*
 * Describes the table that holds an account's reminders, with `time` and `timebefore` both in
 * seconds.
 */
import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'core_reminders';
/**
 * The index starts with `component`, which `getReminders` always filters by; `instanceId` and
 * `type` may be left out.
 */
export const REMINDERS_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreRemindersService',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'instanceId', type: 'INTEGER', notNull: true },
        { name: 'type', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER', notNull: true },
        { name: 'timebefore', type: 'INTEGER', notNull: true },
      ],
      indexes: [['component', 'instanceId', 'type']],
    },
  ],
};
