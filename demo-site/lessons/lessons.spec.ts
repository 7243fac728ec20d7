/*
 * Runs lesson calls against a demo site that is started once for all tests and stopped at the end.
 * The tests cover repeated steps and finishes, grading, access rules, time limits and teachers'
 * reports. Each one addresses a path of its own below the shared server and signs people in by
 * name through the control object.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

/**
 * Page and answer ids follow from this: the first page of lesson 2 is 2 * 1000 + 10 = 2010, and
 * its first answer is 2010 * 10 + 0 = 20100.
 */
const lessonid = 2;
const step = (id: string, pageid: number, answerid: number, time = 0) => ({
  ...{ id, pageid, time },
  given: { answerids: [answerid] },
});
/**
 * A start time of 0 lies in the past, so the site takes it as it is when the first step begins the
 * retake.
 */
const inRetake = (retake: number) => ({ lessonid, retake, starttime: 0 });
const accessOf = async (site: DemoSiteControl, person: string, cmid: number, password?: string) =>
  (await site.callAs(person, 'mod_lesson_get_lesson', { cmid, password })).access;

test('A step counts once, in its own retake, and only teachers give points', async () => {
  const site = new DemoSiteControl(`${sites.current}/lesson-steps`);
  const send = (retake: number, sent: ReturnType<typeof step>) =>
    site.callAs('student', 'mod_lesson_process_page', { ...inRetake(retake), step: sent });
  const first = await send(0, step('a', 2010, 20100));
  assert.equal(first.newpageid, 2020);
  // The id is the same but the answer differs. The stored answer is judged again, so the result
  // equals the first.
  assert.deepEqual(await send(0, step('a', 2010, 20101)), first);
  const essay = { id: 'b', pageid: 2060, given: { text: 'Frogs' }, time: 0, score: 3 };
  // The cast gets the extra score past the type check; the steps read below must come back without
  // it.
  await send(0, essay as never);

  const { open } = await accessOf(site, 'student', 1301);
  assert.deepEqual(
    open?.steps.map(({ id, score }) => [id, score]),
    [
      ['a', undefined],
      ['b', undefined],
    ],
  );
  // Retake 0 is still open, so number 1 is refused.
  await assert.rejects(send(1, step('c', 2010, 20100)), /retakeover/);

  const end = { ...inRetake(0), outoftime: false, time: 0 };
  const result = await site.callAs('student', 'mod_lesson_finish_attempt', end);
  assert.deepEqual([result.essays, result.earned, result.total], [1, 0, 3]);
  // Finishing a second time must give the same result instead of an error.
  assert.deepEqual(await site.callAs('student', 'mod_lesson_finish_attempt', end), result);
  // With retake 0 finished, the next number would be 1, so a late step for 0 is refused.
  await assert.rejects(send(0, step('d', 2010, 20100)), /retakeover/);

  const grading = { lessonid, userid: 4, lessonattempt: 0, pageid: 2060, score: 3 };
  await assert.rejects(site.callAs('student', 'mod_lesson_grade_essay', grading), /nopermissions/);
  await site.callAs('teacher', 'mod_lesson_grade_essay', grading);
  const [row] = await site.callAs('student', 'core_grades_get_module_grades', { cmid: 1301 });
  assert.match(JSON.stringify(row), /10/);
});

test('Passwords, dates and time limits hold', async () => {
  const site = new DemoSiteControl(`${sites.current}/lesson-rules`);
  // Gives only the reason codes, as the messages depend on the language.
  const reasons = async (person: string, cmid: number, password?: string) =>
    (await accessOf(site, person, cmid, password)).preventaccessreasons.map(({ reason }) => reason);
  assert.deepEqual(await reasons('student', 1303, 'wrong'), ['password']);
  assert.deepEqual(await reasons('student', 1303, 'manggarai'), []);
  assert.deepEqual(await reasons('special', 1305), ['closed']);
  const locked = site.callAs('student', 'mod_lesson_get_pages_possible_jumps', { lessonid: 4 });
  await assert.rejects(locked, /passworderror/);
  // Only lessons for offline use give their solutions away.
  const solutions = site.callAs('student', 'mod_lesson_get_pages_possible_jumps', { lessonid: 1 });
  await assert.rejects(solutions, /nopermissions/);

  await site.callAs('student', 'mod_lesson_launch_attempt', { lessonid: 3 });
  await site.moveClock(60);
  // Nobody has finished this retake. Reading the lesson after the limit and the extra travel time
  // closes it, which brings the count to 1.
  assert.equal((await accessOf(site, 'student', 1302)).attemptscount, 1);
});

test('Teachers see what their groups have done', async () => {
  const site = new DemoSiteControl(`${sites.current}/lesson-reports`);
  const overview = (groupid: number) =>
    site.callAs('teacher', 'mod_lesson_get_attempts_overview', { lessonid: 1, groupid });
  const [all, upstream] = [await overview(0), await overview(3)];
  assert.deepEqual([all.students.length, all.numofattempts], [4, 4]);
  // sort without a comparison orders numbers as text, which works here because both ids have two
  // digits.
  assert.deepEqual(upstream.students.map(({ id }) => id).sort(), [20, 21]);

  const retake = { lessonid: 1, userid: 30, lessonattempt: 0 };
  const { answerpages, userstats } = await site.callAs(
    'teacher',
    'mod_lesson_get_user_attempt',
    retake,
  );
  assert.equal(answerpages.length, 7);
  assert.deepEqual(userstats.gradeinfo, { earned: 3, total: 8 });
  // The retake belongs to user 30, so another learner may not see it.
  await assert.rejects(
    site.callAs('student', 'mod_lesson_get_user_attempt', retake),
    /nopermissions/,
  );
});
