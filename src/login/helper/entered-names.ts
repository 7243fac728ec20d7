import { CoreEvents } from '@/services/events/events';
import { USERNAME_SUGGESTED } from '../constants';

/** The user names that were entered and not used yet, by site: people may look for another site and come back. */
const names = new Map<string, string>();

export const getEnteredName = (siteUrl: string) => names.get(siteUrl) ?? '';

export function keepEnteredName(siteUrl: string, username: string): void {
  names.set(siteUrl, username);
}

/** Has the screen to sign in ask for this name, also when it is open already. */
export function suggestName(siteUrl: string, username: string): void {
  keepEnteredName(siteUrl, username);
  CoreEvents.trigger(USERNAME_SUGGESTED, { siteUrl, username });
}
