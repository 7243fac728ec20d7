import type { CoreDbMigration, CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'offline_entries';
/** What the site has made of what was sent. */
export const OUTCOMES_TABLE = 'offline_outcomes';
/** Stands there behind the kind of what was given up. */
export const GIVEN_UP = ' given up';
/** The kind of the files of drafts, which wait for their form. Nothing sends them. */
export const DRAFT_FILES = 'core_draft_files';
const OLD_SENT_TABLE = 'offline_sent';

export const OFFLINE_SEND_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreOfflineSend',
  version: 6,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'kind', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        { name: 'groupId', type: 'TEXT', notNull: true },
        { name: 'data', type: 'TEXT', notNull: true },
        { name: 'files', type: 'TEXT', notNull: true },
        { name: 'created', type: 'INTEGER', notNull: true },
        { name: 'saved', type: 'INTEGER' },
        { name: 'version', type: 'TEXT', notNull: true },
        { name: 'problem', type: 'TEXT' },
        // What is known of earlier tries to send it.
        { name: 'steps', type: 'TEXT', notNull: true },
      ],
      primaryKeys: ['kind', 'id'],
    },
    {
      name: OUTCOMES_TABLE,
      columns: [
        { name: 'kind', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        // How the site calls it.
        { name: 'itemId', type: 'TEXT' },
        { name: 'answer', type: 'TEXT', notNull: true },
        { name: 'steps', type: 'TEXT', notNull: true },
        { name: 'saved', type: 'INTEGER' },
        // With which a change goes on with it.
        { name: 'editid', type: 'TEXT' },
        { name: 'sent', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['kind', 'id'],
    },
  ],
  former: {
    version: 4,
    tables: [
      {
        name: OLD_SENT_TABLE,
        columns: [
          { name: 'kind', type: 'TEXT', notNull: true },
          { name: 'itemId', type: 'TEXT', notNull: true },
          { name: 'id', type: 'TEXT', notNull: true },
          { name: 'groupId', type: 'TEXT', notNull: true },
          { name: 'data', type: 'TEXT', notNull: true },
          { name: 'files', type: 'TEXT', notNull: true },
          { name: 'created', type: 'INTEGER', notNull: true },
          { name: 'saved', type: 'INTEGER', notNull: true },
          { name: 'version', type: 'TEXT', notNull: true },
          { name: 'answer', type: 'TEXT', notNull: true },
          { name: 'sent', type: 'INTEGER', notNull: true },
          { name: 'isNew', type: 'INTEGER', notNull: true },
        ],
        primaryKeys: ['kind', 'itemId'],
      },
    ],
  },
  migrate: takeOverSent,
};

/** Ends the steps of what a former version of the app has sent: the site has that version, and nothing is sent again. */
export const SENT_BEFORE = 'sent before';

/**
 * Former versions of the app kept what was sent beside the site's answers. It waits once more, so that it stays in sight, until
 * those answers have it; older things they have long since. It isn't sent again, since all steps tell that the site has this
 * version.
 */
async function takeOverSent(db: CoreDbMigration): Promise<void> {
  await db.execute(
    `insert or ignore into ${TABLE} (kind, id, groupId, data, files, created, saved, version, steps)
      select sent.kind, sent.id, groupId, data, files, created, sent.saved, version,
        json_insert(
          (select json_group_array(json(iif(type = 'null', 'null', json_set(value, '$.version', sent.version))))
            from json_each(ifnull(steps, '[]'))),
          '$[#]', json_object('function', ?, 'key', '', 'version', version,
            'outcome', json_object('answer', json(sent.answer))))
      from ${OLD_SENT_TABLE} sent left join ${OUTCOMES_TABLE} outcome on outcome.kind = sent.kind and outcome.id = sent.id
      where sent.sent > ? order by sent.sent`,
    [SENT_BEFORE, Date.now() - 86_400_000],
  );
  await db.execute(`delete from ${OLD_SENT_TABLE}`);
}
