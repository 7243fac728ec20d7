import { TestBed } from '@angular/core/testing';

import { CORE_DB_CONNECTION, CoreDb } from './db';
import { CORE_SITE_SCHEMAS, type CoreDbSchema } from './schema';
import { SqlDatabase } from './sql-database';

const NOTES: CoreDbSchema = {
  name: 'Notes',
  version: 1,
  tables: [
    {
      name: 'notes',
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'owner', type: 'TEXT' },
        { name: 'text', type: 'TEXT', notNull: true },
      ],
      indexes: [['owner']],
    },
  ],
};

const openNotes = () => CoreDb.applySchemas(CoreDb.app(), [NOTES]);

describe('CoreDb', () => {
  it('finds, counts, changes and deletes rows by their values', async () => {
    const db = await openNotes();
    expect(await db.insertRecord('notes', { owner: 'ana', text: "it's; drop table notes" })).toBe(
      1,
    );
    await db.insertRecords('notes', [
      { owner: '7', text: 'b' },
      { text: 'c', owner: undefined },
      { id: 9, owner: 'ana', text: 'd' },
    ]);

    const ids = async (conditions = {}, options = {}) =>
      (await db.getRecords<{ id: number }>('notes', conditions, options)).map(({ id }) => id);

    expect(await ids({ owner: 'ana' }, { orderBy: ['-id'] })).toEqual([9, 1]);
    expect(await ids({ owner: null })).toEqual([3]);
    expect(await ids({ owner: [7, 'ana'] }, { orderBy: ['id'], limit: 1, offset: 1 })).toEqual([2]);
    expect(await ids({ owner: [] })).toEqual([]);
    expect(await db.getRecord('notes', { id: 2 })).toEqual({ id: 2, owner: '7', text: 'b' });
    expect(await db.getRecord('notes', { id: 99 })).toBeUndefined();

    expect(await db.updateRecords('notes', { text: 'new' }, { owner: 'ana' })).toBe(2);
    expect(await db.deleteRecords('notes', { text: 'new' })).toBe(2);
    expect(await db.countRecords('notes')).toBe(2);
  });

  it('refuses names that could change a statement, and conditions without a value', async () => {
    const db = await openNotes();
    await db.insertRecord('notes', { text: 'kept' });

    await expect(db.getRecords('notes; drop table notes')).rejects.toThrow();
    await expect(db.deleteRecords('notes', { '1=1 or "id"': 1 })).rejects.toThrow();
    await expect(db.deleteRecords('notes', { id: undefined as never })).rejects.toThrow();
    expect(() => CoreDb.site('../app')).toThrow();
    expect(await db.countRecords('notes')).toBe(1);
  });

  it('takes a list wholly or not at all', async () => {
    const db = await openNotes();

    await expect(db.insertRecords('notes', [{ text: 'a' }, { text: null }])).rejects.toThrow();
    await expect(
      db.transaction([
        { sql: 'insert into notes (text) values (?)', values: ['a'] },
        { sql: 'insert into nothing values (1)' },
      ]),
    ).rejects.toThrow();
    expect(await db.countRecords('notes')).toBe(0);
  });

  it('keeps the rows of an older version, adds its new columns, then migrates once', async () => {
    const db = await openNotes();
    await db.insertRecord('notes', { text: 'old' });
    const migrate = vi.fn<NonNullable<CoreDbSchema['migrate']>>(async (migration) => {
      await migration.execute('update notes set stars = ?', [5]);
    });
    const [table] = NOTES.tables;
    const columns = [
      ...table.columns,
      { name: 'stars', type: 'INTEGER', notNull: true } as const,
      { name: 'code', type: 'TEXT', unique: true } as const,
    ];
    const newer = { ...NOTES, version: 3, tables: [{ ...table, columns }], migrate };

    // A call that comes right behind waits for the upgrade.
    void CoreDb.applySchemas(db, [newer]);
    expect(await db.getRecord('notes', {})).toMatchObject({ text: 'old', stars: 5, code: null });
    await CoreDb.applySchemas(db, [{ ...newer }]);
    expect(migrate).toHaveBeenCalledOnce();
    expect(migrate).toHaveBeenCalledWith(expect.anything(), 1);
  });

  it('works for an earlier version of the app again, and keeps what that one stores for the newer', async () => {
    const db = await openNotes();
    await db.insertRecord('notes', { text: 'first' });
    const newer: CoreDbSchema = {
      name: 'Notes',
      version: 2,
      tables: [{ name: 'papers', columns: NOTES.tables[0].columns }],
      migrate: async (migration) => {
        await migration.execute('insert into papers (text) select text from notes');
        await migration.dropTable('notes');
      },
    };
    await CoreDb.applySchemas(db, [newer]);

    await CoreDb.applySchemas(db, [{ ...NOTES }]);
    await db.insertRecord('notes', { text: 'second' });
    await CoreDb.applySchemas(db, [{ ...newer }]);

    const papers = await db.getRecords<{ text: string }>('papers');
    expect(papers.map(({ text }) => text)).toEqual(['first', 'second']);
  });

  it('undoes an upgrade that fails, and tries again when asked', async () => {
    const db = await openNotes();
    await db.insertRecord('notes', { text: 'precious' });
    let isBroken = true;
    const newer: CoreDbSchema = {
      ...NOTES,
      version: 2,
      migrate: async (migration) => {
        await migration.execute('delete from notes');
        await migration.execute(isBroken ? 'nonsense' : "insert into notes (text) values ('new')");
      },
    };

    await expect(CoreDb.applySchemas(db, [newer])).rejects.toThrow();
    expect(await db.getRecord('notes', {})).toMatchObject({ text: 'precious' });
    isBroken = false;
    await CoreDb.applySchemas(db, [newer]);
    expect(await db.getRecord('notes', {})).toMatchObject({ text: 'new' });
  });

  it('reads on a full device what a former version has stored, and upgrades as soon as there is room', async () => {
    const papers = { ...NOTES.tables[0], name: 'papers' };
    const newer: CoreDbSchema = { ...NOTES, version: 2, tables: [...NOTES.tables, papers] };
    TestBed.configureTestingModule({
      providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [newer], multi: true }],
    });
    for (const db of [CoreDb.app(), CoreDb.site('a')]) {
      const connection = TestBed.inject(CORE_DB_CONNECTION);
      const former = new SqlDatabase((db as SqlDatabase).name, (request) =>
        connection.send(request),
      );
      await former.applySchemas([NOTES]);
      await former.insertRecord('notes', { text: 'precious' });
      await former.execute('pragma max_page_count = 1');

      const apply = () => CoreDb.applySchemas(db, db === CoreDb.app() ? [newer] : []);
      await apply();
      expect(await db.getRecord('notes', {})).toMatchObject({ text: 'precious' });
      await expect(db.countRecords('papers')).rejects.toThrow('core.notstored');
      await former.execute('pragma max_page_count = 1000');
      await apply();
      expect(await db.countRecords('papers')).toBe(0);
    }
  });

  it('starts an upgrade again that another tab has interrupted', async () => {
    const db = await openNotes();
    const connection = TestBed.inject(CORE_DB_CONNECTION);
    let runs = 0;
    const newer: CoreDbSchema = {
      ...NOTES,
      version: 2,
      migrate: async (migration) => {
        await migration.execute("insert into notes (text) values ('first')");
        if (!runs++) {
          // What closing the database does.
          await connection.send({ database: 'app', upgrade: 'rollback', statements: [] });
        }
        await migration.execute("insert into notes (text) values ('second')");
      },
    };

    await CoreDb.applySchemas(db, [newer]);
    expect(runs).toBe(2);
    expect(await db.countRecords('notes')).toBe(2);
  });

  it('gives each site its own tables, and no late write brings a deleted one back', async () => {
    TestBed.configureTestingModule({
      providers: [{ provide: CORE_SITE_SCHEMAS, useValue: [NOTES], multi: true }],
    });
    const old = CoreDb.site('a');
    await old.insertRecord('notes', { text: 'of a' });
    await CoreDb.site('b').insertRecord('notes', { text: 'of b' });

    const deletion = CoreDb.deleteSite('a');
    await expect(old.insertRecord('notes', { text: 'late' })).rejects.toThrow();
    await deletion;
    await expect(CoreDb.site('a').countRecords('notes')).rejects.toThrow();
    CoreDb.addSite('a');
    expect(await CoreDb.site('a').countRecords('notes')).toBe(0);
    expect(await CoreDb.site('b').countRecords('notes')).toBe(1);
  });

  it('leaves the other tables of a site alone when one schema fails, and tries that one again', async () => {
    let isBroken = true;
    const table = (name: string) => ({ ...NOTES.tables[0], name });
    const old = { name: 'Marks', version: 1, tables: [table('marks')] };
    const migrate = async () => {
      if (isBroken) {
        throw new Error('No room');
      }
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: CORE_SITE_SCHEMAS, useValue: [{ ...old, version: 2, migrate }], multi: true },
        { provide: CORE_SITE_SCHEMAS, useValue: [NOTES], multi: true },
      ],
    });
    const db = CoreDb.site('a');
    await CoreDb.applySchemas(db, [old]);

    await db.insertRecord('notes', { text: 'kept' });
    await expect(db.countRecords('marks')).rejects.toThrow('No room');
    isBroken = false;
    expect(await db.countRecords('marks')).toBe(0);
    expect(await db.countRecords('notes')).toBe(1);
  });
});
