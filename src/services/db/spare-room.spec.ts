import loadSqlite from '@sqlite.org/sqlite-wasm';

import type { DbRequest } from './messages';
import { OpenDatabase } from './open-database';
import { SpareRoom } from './spare-room';
import { openFile } from './sqlite-file';

const loading = loadSqlite();
const TABLE = { sql: 'create table if not exists notes (text)' };
const add = (size: number) => ({ sql: 'insert into notes values (zeroblob(?))', values: [size] });
const UPGRADE: Partial<DbRequest>[] = [
  { upgrade: 'begin', statements: [TABLE] },
  { upgrade: 'commit', statements: [add(10)] },
];

it.each([
  { first: 'upgrades', requests: Array(5).fill(UPGRADE).flat() },
  { first: 'a large write', requests: [{ statements: [add(5_000_000)] }] },
])(
  'takes little room, and can write its journal back, when there was none before $first',
  async (given) => {
    const sqlite = await loading;
    const open = () => {
      const database = new sqlite.oo1.DB(`/${given.first}.db`, 'c');
      database.exec('pragma locking_mode=exclusive; pragma journal_mode=wal');
      return database;
    };
    // As former versions of the app did, this deletes the journal.
    const former = open();
    former.exec(TABLE.sql);
    former.close();

    const file = open();
    const database = new OpenDatabase(file, new SpareRoom(sqlite, file));
    const run = (request: Partial<DbRequest>) =>
      database.run({ database: 'site-a', statements: [], ...request });
    given.requests.forEach(run);
    expect(file.selectValue('pragma max_page_count')).toBeLessThan(3000);
    expect(database.settle()).toBe(true);
    run({ statements: [add(10)] });
    expect(database.settle()).toBe(true);
    database.close();
  },
);

it('shortens its journal after a large write, and has room in one that was just emptied', async () => {
  const sqlite = await loading;
  const file = new sqlite.oo1.DB('/journal.db', 'c');
  file.exec('pragma locking_mode=exclusive; pragma journal_mode=wal');
  const database = new OpenDatabase(file, new SpareRoom(sqlite, file));
  const journal = openFile(sqlite, file, 'JOURNAL');
  const run = (statement: DbRequest['statements'][0]) =>
    database.run({ database: 'app', statements: [statement] });

  run(TABLE);
  run(add(9_000_000));
  database.settle();
  run(add(10));
  expect(journal.getSize()).toBeLessThan(5_000_000);

  run({ sql: 'pragma wal_checkpoint(truncate)' });
  expect(journal.getSize()).toBeGreaterThan(500_000);
  database.close();
});
