import { CoreConfig } from '@/services/config/config';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';
import { loadFilepool } from './files';

export async function openDatabases(): Promise<void> {
  await Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreCronDelegate.initializeDatabase(),
    loadFilepool().then((filepool) => filepool.initializeDatabase()),
    CoreLocalNotifications.initializeDatabase(),
    CorePushNotifications.initializeDatabase(),
    CoreSites.initializeDatabase(),
  ]);
}
