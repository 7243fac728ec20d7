import { CoreStorage } from '@/services/config/storage';
import { showFailedStart } from '../../notices/failed-start';

/** The first screen doesn't wait for it. */
export function openKeyValueStore(): void {
  CoreStorage.initializeDatabase().catch(showFailedStart);
}
