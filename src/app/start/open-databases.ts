import { CoreConfig } from '@/services/config/config';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';

export async function openDatabases(): Promise<void> {
  await Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreCronDelegate.initializeDatabase(),
    CoreFilepool.initializeDatabase(),
    CoreLocalNotifications.initializeDatabase(),
    CorePushNotifications.initializeDatabase(),
    CoreSites.initializeDatabase(),
  ]);
}
