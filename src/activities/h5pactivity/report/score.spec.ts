/*
 * Checks scoreOf with the grading methods 0, 1 and 2, with and without attempts that count.
 */
import type { AddonModH5PActivityAttempt } from '../h5pactivity-service';
import { scoreOf } from './score';

const attempt = (rawscore: number, maxscore: number) =>
  ({ rawscore, maxscore }) as AddonModH5PActivityAttempt;
/**
 * The second attempt must not weigh in: the first one alone gives 7 / 8 = 87.5, rounded to 88.
 */
const scored = { title: 'Counts', attempts: [attempt(7, 8), attempt(1, 8)] };

// For the average, 1/2 and 1/3 give 50 and 33.33, whose mean 41.67 rounds to 42. An attempt with a
// maximum of 0 is skipped rather than counted as 0, or the 50 below would drop to 25.
it.each([
  ['not graded', 0, { attempts: [attempt(1, 2)], scored }, undefined],
  ['the average', 2, { attempts: [attempt(1, 2), attempt(1, 3)] }, 42],
  ['the average, without attempts', 2, { attempts: [] }, undefined],
  ['the average, with one that has no points', 2, { attempts: [attempt(1, 2), attempt(0, 0)] }, 50],
  ['the marked attempt', 1, { attempts: [attempt(1, 8)], scored }, 88],
  ['no marked attempt', 1, { attempts: [attempt(1, 8)] }, undefined],
])('gives a score: %s', (_, grademethod, attempts, score) => {
  expect(scoreOf(grademethod, attempts)).toBe(score);
});
