/*
 * Checks the calendar through the same calls that a client makes, against demo sites started once
 * for all tests. Each test works under an address of its own and changes what it finds there, so
 * its steps build on one another and can't be reordered. Expected numbers come from the sample
 * data and shift when that does.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { startDemoSites, type DemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

test('Tasks come page by page, by course, and only until they are done', async () => {
  const site = new DemoSiteControl(`${sites.current}/tasks`);
  // Two weeks back, so that overdue tasks are included: 23 of the 27 found below are past their
  // time.
  const timesortfrom = Math.floor(Date.now() / 1000) - 14 * 86_400;
  const read = (aftereventid?: number) =>
    site.callAs('manycourses', 'core_calendar_get_action_events_by_timesort', {
      timesortfrom,
      aftereventid,
    });

  const first = await read();
  // The last id of one page asks for the next. The second page has no such id, which tells that
  // nothing follows.
  const second = await read(first.lastid);
  const all = [...first.events, ...second.events];
  assert.deepEqual([first.events.length, second.events.length, second.lastid], [20, 7, undefined]);
  assert.equal(all.filter(({ timesort }) => timesort * 1000 < Date.now()).length, 23);
  assert.deepEqual(
    all,
    [...all].sort((a, b) => a.timesort - b.timesort),
  );

  const { groupedbycourse } = await site.callAs(
    'manycourses',
    'core_calendar_get_action_events_by_courses',
    { timesortfrom, courseids: [40, 41], limitnum: 10 },
  );
  // The limit holds for each course by itself. Course 40 fills its ten and has more to fetch,
  // course 41 ends after eight.
  assert.deepEqual(
    groupedbycourse.map(({ courseid, events, lastid }) => [courseid, events.length, !!lastid]),
    [
      [40, 10, true],
      [41, 8, false],
    ],
  );

  // The address of a task carries the id of its activity. Marking the earliest one as done has to
  // take it off the top of the list.
  const cmid = Number(new URL(all[0].url).searchParams.get('id'));
  await site.callAs('manycourses', 'core_completion_update_manual', { cmid, completed: true });
  assert.notEqual((await read()).events[0].id, all[0].id);
});

test('Those who teach have to grade what waits, and nobody else', async () => {
  const site = new DemoSiteControl(`${sites.current}/grading`);
  const read = async (name: string) => {
    const wanted = {
      timesortfrom: Math.floor(Date.now() / 1000),
      searchvalue: 'A day at the market',
    };
    const { events } = await site.callAs(
      name,
      'core_calendar_get_action_events_by_timesort',
      wanted,
    );
    // Gives false instead of a number where the count isn't meant to be shown.
    return events.map(({ action }) => [action?.name, action?.showitemcount && action.itemcount]);
  };
  assert.deepEqual(await read('student'), [['Hand it in', false]]);
  assert.deepEqual(await read('teacher'), [['Grade', 22]]);

  const people = await site.callAs('teacher', 'mod_assign_list_participants', {
    assignid: 1,
    groupid: 0,
  });
  // Leaves out the first who waits for a grade, so that the count falls from 22 to 1 and the task
  // itself stays.
  for (const { id: userid } of people.filter(({ requiregrading }) => requiregrading).slice(1)) {
    await site.callAs('teacher', 'mod_assign_save_grade', {
      ...{ assignid: 1, userid, isblind: false, grade: 70, attemptnumber: 0, addattempt: false },
      ...{ applytoall: false, workflowstate: '', outcomes: {}, plugindata: {} },
      ...{ timemodified: 0, editid: `grade ${userid}` },
    });
  }
  assert.deepEqual(await read('teacher'), [['Grade', 1]]);
});

test('A series keeps its time of day, and changes as a whole or one by one', async () => {
  const site = new DemoSiteControl(`${sites.current}/series`);
  const timezone = 'Europe/Berlin';
  const event = {
    name: 'Choir',
    eventtype: 'user',
    // Three days before the clocks change.
    timestart: Date.parse('2027-03-25T17:00:00Z') / 1000,
    description: { text: '', format: 1, itemid: 0 },
    location: '',
    duration: 2,
    timedurationminutes: 90,
    repeat: true,
    repeats: 3,
    timezone,
  } as const;
  // In Berlin 17:00 UTC is 18:00 in March. After the change of clocks 18:00 is 16:00 UTC, which is
  // why the hours expected below go from 17 to 16.
  const { id: eventid } = await site.callAs('student', 'core_calendar_create_event', event);
  const startsIn = async (month: number) => {
    const wanted = { year: 2027, month, timezone };
    const view = await site.callAs('student', 'core_calendar_get_calendar_monthly_view', wanted);
    return view.weeks
      .flatMap(({ days }) => days)
      .flatMap(({ mday, events }) =>
        // The site has others of its own around today.
        events
          .filter(({ name }) => name === event.name)
          .map(({ timestart }) => [mday, new Date(timestart * 1000).getUTCHours()]),
      );
  };
  assert.deepEqual(
    [...(await startsIn(3)), ...(await startsIn(4))],
    [
      [25, 17],
      [1, 16],
      [8, 16],
    ],
  );

  // Moves only the first an hour later. The two in April must stay where they are.
  const moved = { ...event, eventid, repeat: false, timestart: event.timestart + 3600 };
  await site.callAs('student', 'core_calendar_update_event', { ...moved, repeateditall: 0 });
  assert.deepEqual(await startsIn(4), [
    [1, 16],
    [8, 16],
  ]);
  // The event that was moved alone still belongs to its series, so deleting through it removes the
  // others too.
  await site.callAs('student', 'core_calendar_delete_event', { eventid, repeat: true });
  assert.deepEqual(await startsIn(4), []);

  // An event for the whole site is beyond what a student may make.
  await assert.rejects(
    site.callAs('student', 'core_calendar_create_event', { ...event, eventtype: 'site' }),
  );
});
