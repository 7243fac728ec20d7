import type { CoreDbMigration } from '@/services/db/schema';

interface Row {
  id: string;
  text: string;
  timemodified: number;
}

/** A part of a draft as `CoreItemEditor` finds it. */
interface Part {
  /** The name of the work, and where the draft belongs. */
  key: string;
  /** Under which the item is sent. */
  id: string;
  input: object;
}

/**
 * Once, each field kept a draft of its own. Joins those of one item, and puts them where the editor of items finds them. What
 * others keep stays as it is.
 */
export async function moveOldDrafts(db: CoreDbMigration): Promise<void> {
  const rows = await db.select<Row>('select id, text, timemodified from core_editor_drafts');
  rows.push(...(await readBegunMessages(db)), ...(await readAddedFiles(db)));
  const drafts = new Map<string, Part & { time: number }>();
  const moved: string[] = [];
  for (const row of rows) {
    const part = await toPart(db, row);
    if (part) {
      const { time = 0, id = part.id, input = {} } = drafts.get(part.key) ?? {};
      const joined = { ...part, id, input: { ...input, ...part.input } };
      drafts.set(part.key, { ...joined, time: Math.max(time, row.timemodified) });
      moved.push(row.id);
    }
  }
  for (const { key, id, input, time } of drafts.values()) {
    const text = JSON.stringify({ id, input, base: { timemodified: 0, editid: '' } });
    await db.execute("insert or ignore into core_editor_drafts values (?, ?, '', ?)", [
      key,
      text,
      time,
    ]);
  }
  for (const id of moved) {
    await db.execute('delete from core_editor_drafts where id = ?', [id]);
  }
  // The files stay where they lie.
  await db.execute(
    `update or ignore offline_entries set kind = 'core_draft_files', data = json_quote(id),
      id = 'mod_assign_submission ' || id where kind = 'mod_assign_added_files'`,
  );
}

/** Where a text belongs now; nothing when it stays where it is. */
async function toPart(db: CoreDbMigration, row: Row): Promise<Part | undefined> {
  const { id: place, text, timemodified } = row;
  const [, kind, rest = ''] = /^(comment|message|files|mod_forum_subject) (.*)$/.exec(place) ?? [];
  switch (kind) {
    case 'comment': {
      const { id, text: comment } = JSON.parse(text);
      return { key: `core_comment new ${rest}`, id, input: { text: comment } };
    }
    case 'message':
      return {
        key: `addon_messages_message new ${rest}`,
        id: crypto.randomUUID(),
        input: { text },
      };
    case 'files':
      return { key: `mod_assign_submission ${rest}`, id: rest, input: {} };
    case 'mod_forum_subject': {
      const [cmId, time] = rest.split(' ').map(Number);
      return inDiscussion(db, cmId, time, timemodified, { subject: text });
    }
  }
  const [, grade] = /^mod_assign (grade \d+ \d+) -?\d+$/.exec(place) ?? [];
  if (grade) {
    return { key: `mod_assign_grade ${grade}`, id: grade, input: JSON.parse(text) };
  }
  if (!place.startsWith('["module",')) {
    return undefined;
  }

  const [, cmId, field, [[name, value] = []]] = JSON.parse(place) as [
    string,
    number,
    string,
    [string, string | number][],
  ];
  if (name === 'action' && value === 'editsubmission') {
    const id = await findInstance(db, 'mod_assign_get_assignment', cmId);
    return id === undefined
      ? id
      : { key: `mod_assign_submission ${id}`, id, input: { texts: { [field]: text } } };
  }
  if (field !== 'message') {
    return undefined;
  }
  const input = { message: text };
  if (name === 'reply') {
    return { key: `mod_forum_reply new ${value}`, id: `${value} ${timemodified}`, input };
  }
  if (name === 'edit') {
    // A reply that waits was known by its time alone.
    const id = Number(value) > 0 ? String(value) : await findUnsent(db, 'mod_forum_reply', -value!);
    return id === undefined ? id : { key: `mod_forum_reply ${id}`, id, input };
  }

  return inDiscussion(db, cmId, Number(value ?? 0), timemodified, input);
}

/** A discussion that waits since `time`, or a new one. */
async function inDiscussion(
  db: CoreDbMigration,
  cmId: number,
  time: number,
  begun: number,
  input: object,
): Promise<Part | undefined> {
  const work = 'mod_forum_discussion';
  if (time) {
    const id = await findUnsent(db, work, time);
    return id === undefined ? id : { key: `${work} ${id}`, id, input };
  }
  const forumId = await findInstance(db, 'mod_forum_get_forum', cmId);

  return forumId === undefined
    ? forumId
    : { key: `${work} new ${forumId}`, id: `${forumId} ${begun}`, input };
}

/** The whole id of something that waits. */
async function findUnsent(db: CoreDbMigration, kind: string, time: number) {
  const [row] = await db.select<{ id: string }>(
    'select id from offline_entries where kind = ? and id like ?',
    [kind, `% ${time}`],
  );

  return row?.id;
}

/** An activity's own id, from what the device has stored of it. */
async function findInstance(db: CoreDbMigration, wsFunction: string, cmid: number) {
  const [row] = await db.select<{ answer: string }>(
    'select answer from site_answers where id = ?',
    [`${wsFunction}:${JSON.stringify({ cmid })}`],
  );

  return row && String(JSON.parse(row.answer).id);
}

/** What was begun in conversations lay among the settings of the site. */
async function readBegunMessages(db: CoreDbMigration): Promise<Row[]> {
  const [table] = await db.select("select 1 from sqlite_master where name = 'zelmar_storage_2'");
  const drafts = table
    ? await db.select<{ key: string; value: string }>(
        `select key, value from zelmar_storage_2
          where key like 'AddonMessages:draft:%' and value <> '""'`,
      )
    : [];

  return drafts.map(({ key, value }) => ({
    id: `message ${key.split(':')[2]}`,
    text: JSON.parse(value),
    timemodified: Date.now(),
  }));
}

/** Files that were added to assignments and not saved. */
async function readAddedFiles(db: CoreDbMigration): Promise<Row[]> {
  return db.select(
    `select 'files ' || id id, '' text, created timemodified
      from offline_entries where kind = 'mod_assign_added_files'`,
  );
}
