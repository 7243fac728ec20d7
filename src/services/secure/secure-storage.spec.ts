import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreDb } from '@/services/db/db';
import { CORE_SECURE_KEY, createKey } from './key';
import { CoreSecureStorage, CoreSecureStorageProvider } from './secure-storage';

describe('CoreSecureStorage', () => {
  it('gives back what it was given, and deletes by site', async () => {
    void CoreSecureStorage.store('site1', { token: 'x'.repeat(50_000) });
    await CoreSecureStorage.store('site1', { token: 'héllo', privatetoken: 'b' });
    await CoreSecureStorage.store('site2', { token: 'other' });

    expect(await CoreSecureStorage.get('site1', 'token')).toBe('héllo');
    await CoreSecureStorage.delete('site1', 'token');
    expect(await CoreSecureStorage.get('site1', 'token')).toBeUndefined();
    expect(await CoreSecureStorage.get('site1', 'privatetoken')).toBe('b');
    await CoreSecureStorage.deleteCollection('site1');
    expect(await CoreSecureStorage.get('site1', 'privatetoken')).toBeUndefined();
    expect(await CoreSecureStorage.get('site2', 'token')).toBe('other');
  });

  it('leaves nothing readable in the database, nor usable in the name of another site', async () => {
    await CoreSecureStorage.store('site1', { token: 'open sesame' });
    const db = CoreDb.app();
    const [row] = await db.getRecords<{ value: Uint8Array }>('secure_storage');
    expect(new TextDecoder().decode(row.value)).not.toContain('sesame');

    await db.insertRecord('secure_storage', { ...row, collection: 'site2' });
    expect(await CoreSecureStorage.get('site2', 'token')).toBeUndefined();
  });

  it('takes values as missing when the key is lost, and stores new ones', async () => {
    await CoreSecureStorage.store('site1', { token: 'old' });
    const injector = Injector.create({
      providers: [{ provide: CORE_SECURE_KEY, useFactory: createKey }],
      parent: TestBed.inject(Injector),
    });
    const afterLoss = runInInjectionContext(injector, () => new CoreSecureStorageProvider());

    expect(await afterLoss.get('site1', 'token')).toBeUndefined();
    await afterLoss.store('site1', { token: 'new' });
    expect(await afterLoss.get('site1', 'token')).toBe('new');
  });
});
