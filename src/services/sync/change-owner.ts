import { currentTurn } from '@/platform/tab-turn';
import { CoreDb } from '@/services/db/db';
import { getStoredSites } from '@/services/sites/stored-sites';
import { CoreOfflineSend } from './offline-send';
import { OfflineStore } from './offline-store';
import { DRAFT_FILES, GIVEN_UP, OUTCOMES_TABLE, TABLE } from './offline-table';

/*
 * Unsent work goes from one account to another. Each has a database of its own, and the app may be closed at any moment, or
 * somebody sign in to the former account. So the work changes its owner at once, by a name that nobody sends; then it is copied
 * under that name; and only when the former account has lost it, the new one gets to send it.
 */

interface Place {
  kind: string;
  id: string;
}

/** Stands behind the kind of what is on its way to an account. */
export const markOf = (siteId: string) => ` to ${siteId}`;

/** Whether work on its way ends here: with the account that it names, or with this one when that has left the device. */
const ENDS_HERE = `instr(kind, ' to ') and substr(kind, instr(kind, ' to ') + 4) not in (select value from json_each(?))`;

const KIND = `substr(entry.kind, 1, instr(entry.kind, ' ') - 1)`;

/** Whether this account has sent a later version meanwhile, or given one up. */
const IS_OVERTAKEN = `exists (select 1 from ${OUTCOMES_TABLE} last
  where last.id = entry.id and last.kind in (${KIND}, ${KIND} || '${GIVEN_UP}') and last.saved >= entry.saved)`;

/** What waits here under the same id goes first: both may hold results of one activity. */
const ARRIVE = `update or ignore ${TABLE} as entry set kind = ${KIND}
  where ${ENDS_HERE} and not ${IS_OVERTAKEN}`;

/** From now on, all that waits in the one account belongs to the other. Drafts stay where they are, with their files. */
export async function giveWork(from: string, to: string): Promise<void> {
  await CoreOfflineSend.storeLeftBehind(from);
  // What was left on its way before, and written anew since, goes as it is now.
  await CoreDb.site(from).execute(
    `update or replace ${TABLE} set kind = kind || ? where instr(kind, ' ') = 0 and kind <> ?`,
    [markOf(to), DRAFT_FILES],
  );
}

/** Brings what belongs to an account from all others. Answers whether there was anything. */
export async function takeWork(to: string): Promise<boolean> {
  const turn = currentTurn();
  const others = (await getStoredSites()).map(({ id }) => id).filter((id) => id !== to);
  for (const siteId of others) {
    for (const { kind, id } of await findOnTheWay(siteId, to)) {
      await copy(new OfflineStore(siteId, kind), new OfflineStore(to, kind), id, turn);
      if (turn.aborted) {
        // Another tab may be doing the same.
        return false;
      }
      await new OfflineStore(siteId, kind).delete(id);
    }
  }

  return arrive(to, JSON.stringify(others));
}

/** With what is known of earlier tries to send it. */
async function copy(
  source: OfflineStore<unknown>,
  target: OfflineStore<unknown>,
  id: string,
  turn: AbortSignal,
): Promise<void> {
  const entry = await source.get(id);
  const steps = entry && (await source.getSteps(entry));
  if (steps) {
    await target.put(entry, steps, () => turn.aborted);
    if (entry.problem) {
      await target.setProblem(entry, entry.problem);
    }
  }
}

async function arrive(to: string, others: string): Promise<boolean> {
  const db = CoreDb.site(to);
  const count = await db.execute(ARRIVE, [others]);
  const former = `select kind, id from ${TABLE} as entry where ${ENDS_HERE} and ${IS_OVERTAKEN}`;
  for (const { kind, id } of await db.select<Place>(former, [others])) {
    await new OfflineStore(to, kind).delete(id);
  }

  return count > 0;
}

function findOnTheWay(siteId: string, to: string): Promise<Place[]> {
  return CoreDb.site(siteId).select(
    `select kind, id from ${TABLE} where kind like ? order by rowid`,
    [`%${markOf(to)}`],
  );
}
