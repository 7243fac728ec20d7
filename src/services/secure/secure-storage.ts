import { inject, Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDb } from '@/services/db/db';
import type { CoreDatabase } from '@/services/db/database';
import type { CoreDbSchema } from '@/services/db/schema';
import { CoreLogger } from '@/services/util/logger';
import { CORE_SECURE_KEY } from './key';

const TABLE = 'secure_storage';
const SCHEMA: CoreDbSchema = {
  name: 'CoreSecureStorageProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'collection', type: 'TEXT', notNull: true },
        { name: 'name', type: 'TEXT', notNull: true },
        { name: 'value', type: 'BLOB', notNull: true },
      ],
      primaryKeys: ['collection', 'name'],
    },
  ],
};
const IV_LENGTH = 12;

/** Tokens and passwords, encrypted on the device. A collection is a site id. */
@Injectable({ providedIn: 'root' })
export class CoreSecureStorageProvider {
  private readonly logger = CoreLogger.getInstance('CoreSecureStorage');
  private readonly key = inject(CORE_SECURE_KEY);
  private lastWrite: Promise<unknown> = Promise.resolve();

  /** Stores the values by name, replacing earlier ones; all of them or none. */
  async store(collection: string, values: Record<string, string>): Promise<void> {
    await this.write(async (db) => {
      const rows = Object.entries(values).map(async ([name, value]) => ({
        collection,
        name,
        value: await this.encrypt(value, [collection, name]),
      }));
      await db.insertRecords(TABLE, await Promise.all(rows));
    });
  }

  /** The value, or nothing when there is none or the device has lost its key. */
  async get(collection: string, name: string): Promise<string | undefined> {
    await this.lastWrite;
    const db = await this.database();
    const row = await db.getRecord<{ value: Uint8Array<ArrayBuffer> }>(TABLE, { collection, name });
    if (!row) {
      return undefined;
    }
    try {
      return await this.decrypt(row.value, [collection, name]);
    } catch (error) {
      this.logger.warn('A stored value can no longer be read', error);
      return undefined;
    }
  }

  async delete(collection: string, name: string): Promise<void> {
    await this.write(async (db) => {
      if (await db.deleteRecords(TABLE, { collection, name })) {
        // The journal has earlier states of the row.
        await db.execute('pragma wal_checkpoint(truncate)').catch(() => undefined);
      }
    });
  }

  /** Deletes everything that belongs to a site. */
  async deleteCollection(siteId: string): Promise<void> {
    await this.write((db) => db.deleteRecords(TABLE, { collection: siteId }));
  }

  /** Encrypting takes its time, so writes wait for each other to stay in order. */
  private async write(change: (db: CoreDatabase) => Promise<unknown>): Promise<void> {
    const writing = this.lastWrite.then(async () => change(await this.database()));
    this.lastWrite = writing.catch(() => undefined);
    await writing;
  }

  private database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.app(), [SCHEMA]);
  }

  private async encrypt(text: string, owner: string[]): Promise<Uint8Array> {
    const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH));
    const data = new TextEncoder().encode(text);
    const encrypted = await crypto.subtle.encrypt(cipher(iv, owner), await this.key, data);

    return new Uint8Array([...iv, ...new Uint8Array(encrypted)]);
  }

  private async decrypt(value: Uint8Array<ArrayBuffer>, owner: string[]): Promise<string> {
    const iv = value.subarray(0, IV_LENGTH);
    const data = value.subarray(IV_LENGTH);

    return new TextDecoder().decode(
      await crypto.subtle.decrypt(cipher(iv, owner), await this.key, data),
    );
  }
}

/** A value is bound to its owner: copied to another row it can't be read. */
function cipher(iv: Uint8Array<ArrayBuffer>, owner: string[]): AesGcmParams {
  return { name: 'AES-GCM', iv, additionalData: new TextEncoder().encode(JSON.stringify(owner)) };
}

export const CoreSecureStorage = makeSingleton(CoreSecureStorageProvider);
