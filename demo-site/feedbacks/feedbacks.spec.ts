import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import type { AddonModFeedbackAnswers } from '../../src/activities/feedback/feedback-rules.contract.ts';
import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

const send = (
  site: DemoSiteControl,
  feedbackid: number,
  page: number,
  answers: AddonModFeedbackAnswers,
  responseid = 'a0000000',
) =>
  site.callAs('student', 'mod_feedback_process_page', {
    ...{ feedbackid, responseid, page, answers, goprevious: false },
  });

test('A response counts once, however often its last page comes', async () => {
  const site = new DemoSiteControl(`${sites.current}/feedback-once`);
  const first = await send(site, 4, 0, { 400: 'Alive' });
  assert.match(first.completionpagecontents ?? '', /poem/);
  assert.deepEqual(await send(site, 4, 0, { 400: 'Alive' }), first);
  const group = { feedbackid: 4, groupid: 0 };
  const analysis = await site.callAs('student', 'mod_feedback_get_analysis', group);
  assert.equal(analysis.completedcount, 6);

  assert.equal((await send(site, 1, 0, { 101: '1' })).jumpto, 1);
  await send(site, 1, 1, {});
  assert.equal((await send(site, 1, 2, { 108: 5 })).completed, true);
  await assert.rejects(send(site, 1, 0, { 101: '1' }, 'b0000000'), /cannotsubmit/);
  await assert.rejects(send(site, 1, 0, { 101: '2' }), /responseover/);
});

test('Nobody learns who has answered an anonymous feedback, and programs can’t', async () => {
  const site = new DemoSiteControl(`${sites.current}/feedback-secret`);
  await send(site, 3, 0, { 300: '1' });
  await assert.rejects(send(site, 3, 1, { 302: 'Me!', 303: 'a guess' }), /incorrectcaptcha/);
  const question = await (await fetch(`${site.url}/login/captcha.php?key=x`)).text();
  const proof = /data-proof="(?!wrong)([^"]+)/.exec(question)![1];
  assert.equal((await send(site, 3, 1, { 302: 'Me!', 303: proof })).completed, true);

  const { responses, total } = await site.callAs('teacher', 'mod_feedback_get_responses', {
    ...{ feedbackid: 3, groupid: 0, page: 0 },
  });
  assert.equal(total, 11);
  assert.ok(responses.every(({ user, timemodified }) => !user && !timemodified));
  const people = { feedbackid: 3, groupid: 0, page: 0 };
  await assert.rejects(
    site.callAs('teacher', 'mod_feedback_get_non_respondents', people),
    /nopermissions/,
  );
});

test('Teachers see who hasn’t answered, page by page and by group', async () => {
  const site = new DemoSiteControl(`${sites.current}/feedback-people`);
  const read = (groupid: number, page: number, who = 'teacher') =>
    site.callAs(who, 'mod_feedback_get_non_respondents', { feedbackid: 2, groupid, page });
  const [first, second] = [await read(0, 0), await read(0, 1)];
  assert.deepEqual([first.total, first.users.length, first.hasmore], [30, 20, true]);
  assert.deepEqual([second.users.length, second.hasmore], [10, false]);
  const downstream = await read(4, 0);
  assert.deepEqual(
    [downstream.total, downstream.users.filter((user) => user.started).length],
    [4, 2],
  );
  await assert.rejects(read(0, 0, 'student'), /nopermissions/);
});
