/*
 * Plays a student who sends statements to a running demo site, and reads back the attempts, the
 * results and the grade. The test is one sequence: later expectations build on the attempts saved
 * before them, so its steps can't be swapped.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

/**
 * Set in before, so it can be used inside hooks and tests but not while the module loads.
 */
let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

/**
 * Without a part the statement is about the whole content, which completes the attempt.
 */
const statement = (id: string, attemptkey: string, raw: number, part?: string) => ({
  ...{ id, attemptkey, part, description: '', interactiontype: 'choice', choices: [], targets: [] },
  ...{
    correct: [] as string[],
    response: '',
    score: { raw, max: 4 },
    completion: true,
    duration: 30,
    age: 0,
  },
});

test('Each statement counts once, and the one about the whole ends its attempt and grades it', async () => {
  const site = new DemoSiteControl(`${sites.current}/exercises`);
  const save = (...statements: ReturnType<typeof statement>[]) =>
    site.callAs('student', 'mod_h5pactivity_save_results', { h5pactivityid: 1, statements });
  // User 4 gets no seeded attempts, so the numbering in this test starts at 1.
  const read = () =>
    site.callAs('student', 'mod_h5pactivity_get_user_attempts', { h5pactivityid: 1, userid: 4 });

  await save(statement('one', 'first', 1, 'task-0'));
  assert.deepEqual(
    (await read()).attempts.map(({ rawscore, completion }) => [rawscore, completion]),
    [[1, false]],
  );
  // Statement one comes a second time and must not add its point again. Statement two has no part,
  // so its 3 points replace the sum of the answers.
  await save(
    ...[statement('one', 'first', 1, 'task-0'), statement('two', 'first', 3)],
    ...[statement('three', 'second', 2)],
  );
  const { attempts, scored } = await read();
  assert.deepEqual(
    attempts.map(({ attempt, rawscore, completion }) => [attempt, rawscore, completion]),
    [
      [1, 3, true],
      [2, 2, true],
    ],
  );
  assert.equal(scored?.attempts[0].rawscore, 3);
  // Contents tell before the answers how to judge them.
  const gaps = (rule: string) => ({
    ...statement(rule, 'gaps', 1, rule),
    ...{ interactiontype: 'fill-in', correct: [`{case_matters=${rule}}Three[,]surface`] },
    response: 'three[,]surface',
  });
  // The response has a small t where the answer has a capital one: the first gap passes under the
  // loose rule and fails under the strict one.
  await save(gaps('false'), gaps('true'));
  const { results } = await site.callAs('student', 'mod_h5pactivity_get_attempt_results', {
    h5pactivityid: 1,
    attemptid: (await read()).attempts[2].id,
  });
  assert.deepEqual(
    results.map(({ options }) => options?.map(({ useranswer }) => !!useranswer?.correct)),
    [
      [true, true],
      [false, true],
    ],
  );
  // The best complete attempt has 3 of 4 points, so the grade is 75. The attempt about gaps has no
  // statement about the whole and changes nothing.
  const grades = { courseid: 11, userid: 4 };
  const { items = [] } = {
    items: await site.callAs('student', 'gradereport_user_get_grade_items', grades),
  };
  assert.match(items.find(({ cmid }) => cmid === 1800)!.gradeformatted ?? '', /75/);
});
