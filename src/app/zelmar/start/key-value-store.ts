import { CoreStorage } from '@/services/config/storage';

export function openKeyValueStore(): Promise<void> {
  return CoreStorage.initializeDatabase();
}
