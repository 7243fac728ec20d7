import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Aspect, Assessment, Place } from './data.ts';
import { assessingGrade, gradingGrade, shareOf, submissionGrade } from './grades.ts';
import { seedWorkshops } from './seed.ts';

const rulesOf = (strategy: string) =>
  seedWorkshops(0).find((workshop) => workshop.strategy === strategy)!;
const answersTo = (aspects: Aspect[], grades: (number | null)[]) =>
  aspects.map(({ id }, index) => ({ aspectid: id, grade: grades[index], comment: '…' }));

test('Each way to assess makes the grade that its criteria say', () => {
  for (const [strategy, grades, share] of [
    // Two aspects with 10 points, the second of which counts twice, and a scale of three words.
    ['accumulative', [10, 10, 3], 1],
    ['accumulative', [10, 5, 1], 0.5],
    ['accumulative', [0, 0, 1], 0],
    // The second "no" counts for two errors.
    ['numerrors', [1, 1, 1], 1],
    ['numerrors', [0, 1, 1], 0.75],
    ['numerrors', [1, 0, 1], 0.5],
    ['numerrors', [0, 0, 0], 0],
    ['rubric', [3, 2], 1],
    ['rubric', [1, 0], 0.2],
    ['comments', [null, null], undefined],
  ] as const) {
    const rules = rulesOf(strategy);
    assert.equal(
      shareOf(rules, answersTo(rules.aspects, [...grades])),
      share,
      `${strategy} ${grades}`,
    );
  }
});

test('Weights count, and so does what a teacher gives, also when that is 0', () => {
  const workshop = rulesOf('numerrors');
  const assessment = (id: number, weight: number, grades: number[]) =>
    ({
      ...{ id, weight, submissionid: 1, userid: id },
      modified: grades.length,
      answers: answersTo(workshop.aspects, grades),
    }) as Assessment;
  const assessments = [
    assessment(1, 3, [1, 1, 1]),
    assessment(2, 1, [0, 0, 0]),
    assessment(3, 0, [0, 0, 0]),
    assessment(4, 1, []),
  ];
  const place = { workshop, assessments } as Place;
  assert.equal(submissionGrade(place, { id: 1 }), 60);
  assert.equal(gradingGrade(place, assessments[0]), 15);
  assert.equal(assessingGrade(place, 4), 0);
  assessments[0].gradinggradeover = 0;
  assert.equal(assessingGrade(place, 1), 0);
});
