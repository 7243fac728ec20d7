import { currentTurn } from '@/platform/tab-turn';
import { CoreDb } from '@/services/db/db';
import { OfflineStore } from './offline-store';
import { OUTCOMES_TABLE, TABLE } from './offline-table';

/*
 * Unsent work goes from one account to another. Each has a database of its own, and the app may be closed at any moment, or
 * somebody sign in to the former account. So the work changes its owner at once, by a name that nobody sends; then it is copied
 * under that name; and only when the former account has lost it, the new one gets to send it.
 */

/** Stands behind the kind of what is on its way to an account. */
const markOf = (siteId: string) => ` to ${siteId}`;

const ARRIVE = `update or ignore ${TABLE} as entry set kind = substr(kind, 1, instr(kind, ' ') - 1)
  where kind like ? and not exists (select 1 from ${OUTCOMES_TABLE} sent
    where sent.id = entry.id and entry.kind like sent.kind || ' to %' and sent.saved >= entry.saved)`;

/** From now on, all that waits in the one account belongs to the other. */
export async function giveWork(from: string, to: string): Promise<void> {
  await CoreDb.site(from).execute(
    `update ${TABLE} set kind = kind || ? where instr(kind, ' ') = 0`,
    [markOf(to)],
  );
}

/** Brings what belongs to an account from others. Answers whether there was anything. */
export async function takeWork(from: string[], to: string): Promise<boolean> {
  const turn = currentTurn();
  for (const siteId of from) {
    for (const { kind, id } of await findOnTheWay(siteId, to)) {
      await copy(new OfflineStore(siteId, kind), new OfflineStore(to, kind), id, turn);
      if (turn.aborted) {
        // Another tab may be doing the same.
        return false;
      }
      await new OfflineStore(siteId, kind).delete(id);
    }
  }

  return arrive(to);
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

/** What this account has written anew meanwhile takes the place of a former version. */
async function arrive(to: string): Promise<boolean> {
  const count = await CoreDb.site(to).execute(ARRIVE, [`%${markOf(to)}`]);
  for (const { kind, id } of await findOnTheWay(to, to)) {
    await new OfflineStore(to, kind).delete(id);
  }

  return count > 0;
}

function findOnTheWay(siteId: string, to: string): Promise<{ kind: string; id: string }[]> {
  return CoreDb.site(siteId).select(
    `select kind, id from ${TABLE} where kind like ? order by rowid`,
    [`%${markOf(to)}`],
  );
}
