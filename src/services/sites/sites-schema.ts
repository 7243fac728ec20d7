import type { CoreDbSchema } from '@/services/db/schema';

export const SITES_TABLE = 'core_sites';
export const BROWSER_SESSIONS_TABLE = 'core_browser_accounts';
const OLD_BROWSER_SESSIONS_TABLE = 'core_browser_sessions';

export const SITES_SCHEMA: CoreDbSchema = {
  name: 'CoreSitesProvider',
  version: 4,
  tables: [
    {
      name: SITES_TABLE,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'siteUrl', type: 'TEXT', notNull: true },
        { name: 'info', type: 'TEXT', notNull: true },
        { name: 'config', type: 'TEXT', notNull: true },
        { name: 'loggedOut', type: 'INTEGER', notNull: true },
        { name: 'signedOut', type: 'INTEGER' },
      ],
    },
    {
      name: BROWSER_SESSIONS_TABLE,
      columns: [
        { name: 'siteUrl', type: 'TEXT', primaryKey: true },
        { name: 'siteId', type: 'TEXT' },
      ],
    },
  ],
  former: {
    version: 2,
    tables: [
      {
        name: OLD_BROWSER_SESSIONS_TABLE,
        columns: [
          { name: 'siteUrl', type: 'TEXT', primaryKey: true },
          { name: 'isLeft', type: 'INTEGER', notNull: true },
        ],
      },
    ],
  },
  async migrate(db, oldVersion) {
    if (oldVersion < 2) {
      // Nobody had noted who has signed out, or where the browser is signed in.
      await db.execute(`update ${SITES_TABLE} set signedOut = loggedOut`);
      await db.execute(
        `insert or ignore into ${BROWSER_SESSIONS_TABLE}
         select siteUrl, iif(max(loggedOut), '', null) from ${SITES_TABLE} group by siteUrl`,
      );
    } else if (oldVersion < 3) {
      // Only whether its person had left was known, not who that was.
      await db.execute(
        `insert into ${BROWSER_SESSIONS_TABLE} (siteUrl, siteId)
         select siteUrl, iif(isLeft, '', null) from ${OLD_BROWSER_SESSIONS_TABLE} where true
         on conflict do update set siteId = ifnull(siteId, excluded.siteId)`,
      );
    }
  },
};
