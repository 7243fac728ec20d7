import assert from 'node:assert/strict';
import { test } from 'node:test';
import { loadFeatures } from '../core/features.ts';
import { profiles } from '../core/settings.ts';
import { DemoSite } from '../core/site.ts';
import { say as sayIn, type Text } from '../core/text.ts';
import grades, { getGrade, setGrade } from './index.ts';

test('What an activity grades stands in the table at once, and counts by its weight', async () => {
  const site = new DemoSite('http://x', await loadFeatures(), structuredClone(profiles.current));
  const getTable = grades.functions!.gradereport_user_get_grades_table!;
  const of = async (courseid: number, userid = 4, username = 'student') => {
    const user = site.personNamed(username)!;
    const say = (text: Text) => sayIn(text, 'en');
    const call = { site, user, say, data: grades.of(site), now: site.now, language: 'en' } as const;
    return (await getTable({ courseid, userid }, call)).rows;
  };

  const grade = { cmid: 805, person: 13, grade: 5, by: 3 };
  setGrade(site, grade);
  const graded = (await of(8, 13, 'special')).filter((row) => row.grade !== '-');
  assert.deepEqual(
    graded.map((row) => [row.itemtype, row.level, row.cmid, row.grade]),
    [
      ['category', 0, undefined, undefined],
      ['item', 1, 805, '5.00'],
      ['total', 1, undefined, '50.00'],
    ],
  );
  assert.throws(() => setGrade(site, { ...grade, grade: 11 }));
  getGrade(site, grade)!.overridden = true;
  setGrade(site, { ...grade, grade: 9 });
  assert.equal(getGrade(site, grade)?.value, 5);

  const rows = await of(2);
  assert.ok(rows.length >= 59);
  const shares = rows.filter(({ itemtype }) => itemtype === 'item');
  const sum = shares.reduce(
    (all, row) => all + (parseFloat(row.contributiontocoursetotal!) || 0),
    0,
  );
  assert.ok(Math.abs(sum - Number(rows.at(-1)!.grade)) < 0.3);

  await assert.rejects(of(2, 5));
  const hidden = (all: typeof rows) => all.filter((row) => row.hidden).length;
  assert.deepEqual([hidden(rows), hidden(await of(2, 4, 'teacher'))], [0, 2]);

  site.configure({ release: '3.9' });
  const [course, category] = await of(2);
  assert.deepEqual([course.level, course.rowspan, category.rowspan], [undefined, rows.length, 22]);
});
