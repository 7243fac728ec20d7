import { Injectable } from '@angular/core';

import { PushMessages } from '@/platform/push-messages';
import { makeSingleton } from '@/platform/singleton';
import { SystemNotifications } from '@/platform/system-notifications';
import { CoreConfig } from '@/services/config/config';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import type { CoreAuthenticatedSite } from '@/services/sites/authenticated-site';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';
import type {} from './push.contract';
import { CorePushNotifications } from './push-notifications';

/** Under which each account keeps what its site knows: where to push, and for whom. */
const REGISTRATION = 'CorePushRegistration';
/** Under which the device keeps how it calls each account. Only its own site is told, and no other can guess it. */
const NAMES = 'CorePushNames';

interface Registration {
  pushid: string;
  account: string;
}

/**
 * Has the sites of all accounts push their news to this device, for as long as somebody is signed in. What the service
 * worker may show doesn't depend on the sites: it ends at once when somebody leaves.
 */
@Injectable({ providedIn: 'root' })
export class PushRegistrationProvider {
  private readonly logger = CoreLogger.getInstance('PushRegistration');
  private readonly rules = new CoreTaskQueue();
  private readonly sites = new CoreTaskQueue();
  /** Those who have just left. */
  private readonly left = new Set<string>();

  /** Part of the start. */
  async initialize(): Promise<void> {
    const { LOGIN, NOTIFICATIONS_ALLOWED, NOTIFICATION_SOUND_CHANGED } = CoreEvents;
    CoreEvents.on(LOGIN, ({ siteId }) => {
      this.left.delete(siteId);
      void this.update();
    });
    CoreEvents.onMultiple([NOTIFICATIONS_ALLOWED, NOTIFICATION_SOUND_CHANGED], () => this.update());
    await this.update();
  }

  /** Ends the pushes of an account, before its site is forgotten. Nobody waits for the site. */
  async leave(site: CoreSite): Promise<void> {
    this.left.add(site.id);
    // A full device can't note who is still here. Then it shows nobody's until there is room.
    await this.updateRules().catch(() => PushMessages.forgetRules());
    await SystemNotifications.close((data) => accountOf(data) === site.id).catch(() => undefined);
    await CorePushNotifications.deleteSiteCounters(site.id);
    const storage = CoreStorage.forSite(site);
    // An account that was added on a full device has no database.
    const registration = await storage.get<Registration>(REGISTRATION).catch(() => null);
    if (registration) {
      await storage.remove(REGISTRATION);
      // The account is about to lose its token.
      const caller = CoreSitesFactory.makeAuthenticatedSite(site.getURL(), site.getToken());
      void this.sites.run(() => this.tellLeft(caller, registration.pushid));
    }
  }

  private async update(): Promise<void> {
    try {
      await this.updateRules();
      await this.sites.run(() => this.tellSites());
    } catch (error) {
      this.logger.warn('This device gets no pushes', error);
    }
  }

  private updateRules(): Promise<void> {
    return this.rules.run(async () => {
      const sites = await CoreSites.getSites();
      const hasSound = await CoreConfig.get(CoreConstants.SETTINGS_NOTIFICATION_SOUND, true);
      const present = sites.filter(({ id, loggedOut }) => !loggedOut && !this.left.has(id));
      const known = await CoreStorage.get<Record<string, string>>(NAMES, {});
      const names = present.map(({ id }) => [id, known[id] ?? crypto.randomUUID()]);
      await CoreStorage.set(NAMES, Object.fromEntries(names));
      const accounts = Object.fromEntries(names.map(([id, name]) => [name, id]));
      await PushMessages.setRules({ accounts, isSilent: !hasSound });
    });
  }

  /** Gives the address to all sites that don't have it. */
  private async tellSites(): Promise<void> {
    const { pushserverkey } = CoreConstants.CONFIG;
    if (!pushserverkey || !SystemNotifications.isAllowed()) {
      return;
    }
    const {
      id: pushid,
      publicKey: publickey,
      authKey: authkey,
    } = await PushMessages.openAddress(pushserverkey);
    const names = await CoreStorage.get<Record<string, string>>(NAMES, {});
    for (const site of await CoreSites.getSitesInstances()) {
      const storage = CoreStorage.forSite(site);
      const account = names[site.id];
      const known = await storage.get<Registration>(REGISTRATION);
      const isKnown = known?.pushid === pushid && known.account === account;
      if (!account || isKnown || site.isLoggedOut() || !site.wsAvailable('core_push_add_device')) {
        continue;
      }
      try {
        await site.write('core_push_add_device', { pushid, publickey, authkey, account });
        await storage.set(REGISTRATION, { pushid, account });
      } catch (error) {
        this.logger.warn('A site could not be told where to push its news', error);
      }
    }
  }

  /** When the site can't be told, the device gives up its address: the others learn the next one. */
  private async tellLeft(site: CoreAuthenticatedSite, pushid: string): Promise<void> {
    try {
      await site.write('core_push_remove_device', { pushid });
    } catch {
      await PushMessages.closeAddress().catch(() => undefined);
      void this.update();
    }
  }
}

export const PushRegistration = makeSingleton(PushRegistrationProvider);

/** Whose account a shown notification belongs to: a pushed one, or a reminder. */
function accountOf(data: unknown): string | undefined {
  const { push, siteId } = (data ?? {}) as { push?: { site?: string }; siteId?: string };

  return push?.site ?? siteId;
}
