import { CoreConfig } from '@/services/config/config';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';

/** Makes the tables that every start reads. All other services make theirs when they first need them. */
export async function openDatabases(): Promise<void> {
  await Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreSites.initializeDatabase(),
  ]);
}
