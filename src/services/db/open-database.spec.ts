import loadSqlite from '@sqlite.org/sqlite-wasm';

import { OpenDatabase } from './open-database';
import type { SpareRoom } from './spare-room';

it('makes room for what comes; on a full device, the last room is for what matters most', async () => {
  const { oo1 } = await loadSqlite();
  const sqlite = new oo1.DB(':memory:');
  // eslint-disable-next-line tavrek/bound-sql -- Pragmas take no bound values, and this is a number.
  const giveRoom = (pages: number) => sqlite.exec(`pragma max_page_count = ${pages}`);
  let [pages, isFull] = [2, false];
  const room = {
    isTight: false,
    keep: () => {},
    grow: () => !isFull && giveRoom((pages *= 2)),
  };
  const database = new OpenDatabase(sqlite, room as unknown as SpareRoom);
  const store = (size: number, leavesRoom = false) =>
    database.run({
      database: 'site-a',
      statements: [
        { sql: 'insert into notes values (zeroblob(?))', values: [size], leavesRoom },
        { sql: 'select count(*) from notes' },
      ],
    })[1].rows[0][0];
  giveRoom(pages);
  database.run({ database: 'site-a', statements: [{ sql: 'create table notes (text)' }] });

  expect(store(500_000)).toBe(1);
  Object.assign(room, { isTight: true });
  isFull = true;
  expect(() => store(10, true)).toThrow('SQLITE_FULL');
  expect(store(10)).toBe(2);
  expect(() => store(2_000_000)).toThrow('SQLITE_FULL');
  expect(store(10)).toBe(3);
  database.close();
});
