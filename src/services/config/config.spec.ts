import { TestBed } from '@angular/core/testing';

import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CORE_DB_CONNECTION, CoreDb } from '@/services/db/db';
import type { MemoryDatabases } from '@/testing/database';
import { CoreConfig } from './config';
import { CORE_STORAGE_SCHEMA, CoreStorage } from './storage';

describe('CoreConfig', () => {
  it('keeps numbers and texts apart, and the last of several writes', async () => {
    void CoreConfig.set('zoom', 'old');
    void CoreConfig.set('zoom', '120');
    await CoreConfig.set('version', 45002);

    expect(await CoreConfig.get('zoom')).toBe('120');
    expect(await CoreConfig.get('version', 0)).toBe(45002);
  });

  it('answers the default for a missing setting, and fails without one', async () => {
    expect(await CoreConfig.get('version_applied', 0)).toBe(0);
    await CoreConfig.set('flag', 0);
    expect(await CoreConfig.get('flag', true)).toBe(0);
    await CoreConfig.delete('flag');
    expect(await CoreConfig.get('flag', true)).toBe(true);
    await expect(CoreConfig.get('flag')).rejects.toThrow('flag');
  });

  it('has the very first start wait for nothing, save what it has changed itself', async () => {
    const connection = TestBed.inject(CORE_DB_CONNECTION) as MemoryDatabases;
    await CoreConfig.set('zoom', 120);
    expect(await CoreConfig.getAtStart('zoom', 100)).toBe(120);

    connection.isFirstStart = true;
    connection.send = () => new Promise(() => {});
    expect(await CoreConfig.getAtStart('language', 'en')).toBe('en');
    void CoreConfig.set('language', 'id');
    const changed = CoreConfig.getAtStart('language', 'en');
    expect(await Promise.race([changed, Promise.resolve('waits')])).toBe('waits');
  });

  it('lays configurations of sites over the own one, and removes them again', () => {
    const own = { appname: 'Ours', zoomlevels: { none: 100, high: 120 } } as Partial<CoreAppConfig>;
    const config = (CoreConstants.CONFIG = { ...own } as CoreAppConfig);

    CoreConfig.patchEnvironment({ appname: 'Theirs', zoomlevels: { none: 90 } });
    CoreConfig.patchEnvironment({ legalDisclaimer: 'Mind the gap' });
    expect(config).toEqual({
      appname: 'Theirs',
      zoomlevels: { none: 90 },
      legalDisclaimer: 'Mind the gap',
    });

    CoreConfig.patchEnvironment({ description: 'x' }, { reset: true });
    expect(config).toEqual({ ...own, description: 'x' });
    CoreConfig.resetEnvironment();
    expect(config).toEqual(own);
    expect(CoreConstants.CONFIG).toBe(config);
  });
});

describe('CoreStorage', () => {
  it('keeps JSON values, for the app and for each site', async () => {
    const record = { completed: true, list: [1, null, 'a'] };
    const writing = CoreStorage.set('key', record);
    record.completed = false;
    await writing;
    await CoreStorage.forSite({ id: 'a' }).set('key', 3);

    expect(await CoreStorage.get('key')).toEqual({ completed: true, list: [1, null, 'a'] });
    expect(await CoreStorage.forSite({ id: 'a' }).get('key')).toBe(3);
    expect(await CoreStorage.forSite({ id: 'b' }).get('key', 7)).toBe(7);
    await CoreStorage.remove('key');
    expect(await CoreStorage.get('key')).toBeNull();
  });

  it('drops the table of its first version', async () => {
    const table = { ...CORE_STORAGE_SCHEMA.tables[0], name: 'zelmar_storage' };
    const db = await CoreDb.applySchemas(CoreDb.app(), [
      { ...CORE_STORAGE_SCHEMA, version: 1, tables: [table] },
    ]);
    await db.insertRecord('zelmar_storage', { key: 'key', value: '1' });

    expect(await CoreStorage.get('key')).toBeNull();
    await expect(db.countRecords('zelmar_storage')).rejects.toThrow('no such table');
  });
});
