/*
 * Describes two tables: one in the app's database that pairs origins with accounts, and one per
 * account that ties the key in a save's path to its owner.
 */
import type { CoreDbSchema } from '@/services/db/schema';

export const ORIGINS = 'package_origins';
/** In the app's database, since they outlive their accounts: until what lies there was deleted. */
export const ORIGINS_SCHEMA: CoreDbSchema = {
  name: 'CorePackagesProvider',
  version: 1,
  tables: [
    {
      name: ORIGINS,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'siteId', type: 'TEXT', notNull: true },
      ],
    },
  ],
};

export const OWNERS = 'package_owners';
/**
 * The unique pair makes a second insert by `openOwner` for the same kind and target do nothing, so
 * the first key and its `savedUntil` stay.
 */
export const PACKAGE_OWNERS_SITE_SCHEMA: CoreDbSchema = {
  name: 'CorePackageSaves',
  version: 1,
  tables: [
    {
      name: OWNERS,
      columns: [
        { name: 'key', type: 'TEXT', primaryKey: true },
        { name: 'kind', type: 'TEXT', notNull: true },
        { name: 'target', type: 'TEXT', notNull: true },
        { name: 'savedUntil', type: 'INTEGER', notNull: true },
      ],
      uniqueKeys: [['kind', 'target']],
    },
  ],
};
