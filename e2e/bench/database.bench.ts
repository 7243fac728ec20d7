import type { Page } from '@playwright/test';

import { test } from '../support/test.ts';
import { openBrowser } from './own-browser.ts';
import { report } from './report.ts';

interface Answer {
  id: string;
  answer: string;
}
interface Database {
  insertRecord(table: string, row: Answer): Promise<number>;
  getRecord(table: string, conditions: { id: string }): Promise<Answer | undefined>;
}
/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreDb: {
    app(): Database;
    applySchemas(database: Database, schemas: object[]): Promise<Database>;
  };
};

test('1,000 answers of 2 kB, stored and read one by one', async ({ server }, { project }) => {
  test.slow();
  const { page, close } = await openBrowser(project.use.launchOptions);
  await page.goto(server.url);
  await page.waitForFunction(() => 'tavrekServices' in window);

  const { database, indexedDb } = await measureDatabases(page);
  report('1,000 answers of 2 kB through CoreDb, against IndexedDB', database, indexedDb, 1);

  await close();
});

/** How many milliseconds each round took, in `CoreDb` and in plain IndexedDB. */
function measureDatabases(page: Page): Promise<{ database: number[]; indexedDb: number[] }> {
  return page.evaluate(async () => {
    const done = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error!);
      });
    const opening = indexedDB.open('bench');
    opening.onupgradeneeded = () => opening.result.createObjectStore('answers', { keyPath: 'id' });
    const plain = await done(opening);

    const table = {
      name: 'bench_answers',
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'answer', type: 'TEXT', notNull: true },
      ],
    };
    const schema = { name: 'Bench', version: 1, tables: [table] };
    const { CoreDb } = tavrekServices;
    const db = await CoreDb.applySchemas(CoreDb.app(), [schema]);

    const answers = Array.from({ length: 1000 }, (_, index) => ({
      id: `core_course_get_contents:${index}`,
      answer: JSON.stringify({ index, text: 'Terima kasih. '.repeat(140) }),
    }));
    const measure = async (
      write: (answer: Answer) => Promise<unknown>,
      read: (id: string) => Promise<unknown>,
    ) => {
      const start = performance.now();
      for (const answer of answers) {
        await write(answer);
      }
      for (const { id } of answers) {
        await read(id);
      }
      return performance.now() - start;
    };

    const times = { database: [] as number[], indexedDb: [] as number[] };
    for (let round = 0; round < 5; round++) {
      times.database.push(
        await measure(
          (answer) => db.insertRecord('bench_answers', answer),
          (id) => db.getRecord('bench_answers', { id }),
        ),
      );
      times.indexedDb.push(
        await measure(
          (answer) =>
            new Promise<void>((resolve, reject) => {
              const transaction = plain.transaction('answers', 'readwrite');
              transaction.objectStore('answers').put(answer);
              transaction.oncomplete = () => resolve();
              transaction.onerror = () => reject(transaction.error!);
            }),
          (id) => done(plain.transaction('answers').objectStore('answers').get(id)),
        ),
      );
    }
    return times;
  });
}
