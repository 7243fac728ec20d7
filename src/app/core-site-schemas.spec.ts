import { CORE_STORAGE_SCHEMA } from '@/services/config/storage';
import { CoreDb } from '@/services/db/db';
import { SITES_SCHEMA } from '@/services/sites/sites-schema';
import { CORE_SERVICES_SITE_SCHEMAS } from './core-site-schemas';

it('The next version of the app may raise any schema', async () => {
  const schemas = [SITES_SCHEMA, CORE_STORAGE_SCHEMA, ...CORE_SERVICES_SITE_SCHEMAS];
  const db = await CoreDb.applySchemas(CoreDb.app(), schemas);
  const next = schemas.map((schema) => ({ ...schema, version: schema.version + 1 }));

  await expect(CoreDb.applySchemas(db, next)).resolves.toBe(db);
});
