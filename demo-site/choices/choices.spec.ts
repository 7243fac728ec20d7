/*
 * Starts the demo sites once and checks, through calls as a student, how a choice settles answers
 * that arrive out of order.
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

test('What somebody has chosen later stays, also that they have taken it back', async () => {
  const site = new DemoSiteControl(`${sites.current}/late-choices`);
  const cmid = 2100;
  const { id: choiceid, options } = await site.callAs('student', 'mod_choice_get_choice', { cmid });
  const now = Date.now() / 1000;
  // Sends one option by its index, or an empty list to take the answer back, then reads the choice
  // again. Index -1 means that nothing is checked.
  const choose = async (option: number | undefined, time?: number) => {
    const optionids = option === undefined ? [] : [options[option].id];
    const params = { choiceid, optionids, time };
    const { overtaken } = await site.callAs('student', 'mod_choice_answer_choice', params);
    const choice = await site.callAs('student', 'mod_choice_get_choice', { cmid });

    return [!!overtaken, choice.options.findIndex(({ checked }) => checked)];
  };
  assert.deepEqual(await choose(0, now - 60), [false, 0]);
  assert.deepEqual(await choose(1, now - 90), [true, 0]);
  assert.deepEqual(await choose(1, now - 30), [false, 1]);
  // Without a time the removal counts as made now, so the next answer, dated ten seconds ago,
  // comes too late.
  assert.deepEqual(await choose(undefined), [false, -1]);
  assert.deepEqual(await choose(0, now - 10), [true, -1]);
});
