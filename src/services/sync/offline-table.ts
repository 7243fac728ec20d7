import type { CoreDbMigration, CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'offline_entries';
/** What the site has made of what was sent. */
export const OUTCOMES_TABLE = 'offline_outcomes';
export const OFFLINE_SEND_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreOfflineSend',
  version: 5,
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
  migrate: takeOverSent,
};

/** Ends the steps of what a former version of the app has sent: the site has that version, and nothing is sent again. */
export const SENT_BEFORE = 'sent before';

/**
 * Former versions of the app kept what was sent beside the site's answers. It waits once more, so that it stays in sight, until
 * those answers have it; older things they have long since.
 *
 * A tab of a former version may still be open. It needs the table, and what it sends isn't lost: this runs again afterwards. It
 * doesn't send again what waits here, since all steps tell that the site has this version.
 */
async function takeOverSent(db: CoreDbMigration): Promise<void> {
  const [table] = await db.select("select 1 from sqlite_master where name = 'offline_sent'");
  if (!table) {
    return;
  }
  await db.execute(
    `insert or ignore into ${TABLE} (kind, id, groupId, data, files, created, saved, version, steps)
      select sent.kind, sent.id, groupId, data, files, created, sent.saved, version,
        json_insert(
          (select json_group_array(json(iif(type = 'null', 'null', json_set(value, '$.version', sent.version))))
            from json_each(ifnull(steps, '[]'))),
          '$[#]', json_object('function', ?, 'key', '', 'version', version,
            'outcome', json_object('answer', json(sent.answer))))
      from offline_sent sent left join ${OUTCOMES_TABLE} outcome on outcome.kind = sent.kind and outcome.id = sent.id
      where sent.sent > ? order by sent.sent`,
    [SENT_BEFORE, Date.now() - 86_400_000],
  );
  await db.execute('delete from offline_sent');
  await db.execute(`create trigger if not exists former_version_has_sent after insert on offline_sent
    begin update schema_versions set version = 4 where name = 'CoreOfflineSend'; end`);
}
