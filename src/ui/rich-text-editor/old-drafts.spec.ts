import { CoreStorage } from '@/services/config/storage';
import { CoreDb } from '@/services/db/db';
import { EDITOR_DRAFTS_SITE_SCHEMA, TABLE } from './drafts-table';

it('moves the drafts of single fields to where the editors of whole items find them', async () => {
  const site = CoreDb.site('one');
  const insertAnswer = (name: string, cmid: number, id: number) =>
    site.insertRecord('site_answers', {
      id: `${name}:${JSON.stringify({ cmid })}`,
      answer: JSON.stringify({ id }),
      time: 1,
    });
  const insertUnsent = (kind: string, id: string) =>
    site.insertRecord('offline_entries', {
      ...{ kind, id, groupId: '', data: '{}', files: '[]' },
      ...{ created: 1, version: '', steps: '[]' },
    });
  const drafts = {
    '["module",2800,"message",[]]': '<p>Who has a net?</p>',
    'mod_forum_subject 2800 0': 'Wanted',
    'mod_forum_subject 2800 44': 'Eels?',
    '["module",2800,"message",[["reply",7]]]': '<p>Me.</p>',
    '["module",2800,"message",[["edit",8]]]': '<p>Not me.</p>',
    '["module",2800,"message",[["edit",-55]]]': '<p>Or me?</p>',
    '["module",1000,"onlinetext",[["action","editsubmission"]]]': '<p>The ice man.</p>',
    'comment ["course",2,"mod_data",3,""]': '{"id":"c1","text":"Nice"}',
    'mod_assign grade 1 62 0': '{"grade":"50"}',
    'mod_choice 5': '{"optionids":[3]}',
    '["module",3000,"essay",[]]': '<p>Steam</p>',
  };
  for (const [id, text] of Object.entries(drafts)) {
    await site.insertRecord(TABLE, { id, text, original: '', timemodified: 5 });
  }
  await CoreStorage.forSite({ id: 'one' }).set('AddonMessages:draft:user-5', 'Hello');
  await insertAnswer('mod_forum_get_forum', 2800, 9);
  await insertAnswer('mod_assign_get_assignment', 1000, 1);
  await insertUnsent('mod_forum_discussion', '9 44');
  await insertUnsent('mod_forum_reply', '7 55');
  await insertUnsent('mod_assign_added_files', '1');

  await CoreDb.applySchemas(site, [{ ...EDITOR_DRAFTS_SITE_SCHEMA, version: 99 }]);

  const rows = await site.getRecords<{ id: string; text: string }>(TABLE);
  const found = rows.map(({ id, text }) => [id, text[0] === '{' ? JSON.parse(text) : text]);
  expect(Object.fromEntries(found)).toEqual({
    'mod_forum_discussion new 9': draft('9 5', {
      message: '<p>Who has a net?</p>',
      subject: 'Wanted',
    }),
    'mod_forum_discussion 9 44': draft('9 44', { subject: 'Eels?' }),
    'mod_forum_reply new 7': draft('7 5', { message: '<p>Me.</p>' }),
    'mod_forum_reply 8': draft('8', { message: '<p>Not me.</p>' }),
    'mod_forum_reply 7 55': draft('7 55', { message: '<p>Or me?</p>' }),
    'mod_assign_submission 1': draft('1', { texts: { onlinetext: '<p>The ice man.</p>' } }),
    'mod_assign_grade grade 1 62': draft('grade 1 62', { grade: '50' }),
    'core_comment new ["course",2,"mod_data",3,""]': draft('c1', { text: 'Nice' }),
    'addon_messages_message new user-5': draft(expect.any(String), { text: 'Hello' }),
    'mod_choice 5': { optionids: [3] },
    '["module",3000,"essay",[]]': '<p>Steam</p>',
  });
  const files = { kind: 'core_draft_files', id: 'mod_assign_submission 1', data: '"1"' };
  expect(await site.countRecords('offline_entries', files)).toBe(1);
});

const draft = (id: unknown, input: object) => ({
  id,
  input,
  base: { timemodified: 0, editid: '' },
});
