import { CoreStyles } from '@/services/styles/styles';

export async function showSiteStyles(): Promise<void> {
  await CoreStyles.initialize();
}
