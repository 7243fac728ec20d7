import type { CorePackageSave } from '@/services/packages/package-keepers';
import { AddonModH5PActivitySync } from './h5pactivity-sync';
import type { PlayedActivity } from './played-results';
import { readStatement } from './read-statement';

/** Some contents remember long texts. */
const LONGEST_STATE = 1_000_000;
const KEY = /^[\w-]{8,64}$/;

/** Takes over what contents save. Only what makes sense gets any further. */
export async function keepResults(save: CorePackageSave<PlayedActivity>): Promise<void> {
  const { siteId, target, time } = save;
  const { id, attempt, statement, state } = (save.value ?? {}) as Record<string, unknown>;
  if (!isKey(id) || !isKey(attempt)) {
    return;
  }
  const result = readStatement(statement);
  const isState = state === null || (typeof state === 'string' && state.length <= LONGEST_STATE);
  const isStateKept = target.savesState && isState;
  if (result || isStateKept) {
    await AddonModH5PActivitySync.saveResults(siteId, target, {
      statements: result ? [{ ...result, id, attemptkey: attempt, time }] : [],
      state: isStateKept ? { attemptkey: attempt, value: state, time } : undefined,
    });
  }
}

const isKey = (value: unknown): value is string => typeof value === 'string' && KEY.test(value);
