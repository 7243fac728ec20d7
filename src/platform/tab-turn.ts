/*
 * One tab at a time has its turn: the one that has the databases, see `services/db/connection.ts`. So whatever reads and writes
 * them needs no lock beside: in another tab, it waits for them. What can't wait there notices here that others had a turn since.
 */

let turn = new AbortController();

/** Ends as soon as another tab may go on with what all share. */
export const currentTurn = (): AbortSignal => turn.signal;

export function beginTurn(): void {
  if (turn.signal.aborted) {
    turn = new AbortController();
  }
}

export function endTurn(): void {
  turn.abort();
}

/** Whether this is the browser of an iPhone or iPad, which soon stops all scripts of a tab that nobody sees. */
export const fallsAsleep = (): boolean => 'standalone' in navigator;
