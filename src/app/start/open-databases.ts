import { CoreConfig } from '@/services/config/config';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';
import { showFailedStart } from '../notices/failed-start';

/**
 * Makes the tables that every start reads, while the first screen comes up. All other services make theirs when they first
 * need them.
 */
export function openDatabases(): void {
  Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreSites.initializeDatabase(),
  ]).catch(showFailedStart);
}
