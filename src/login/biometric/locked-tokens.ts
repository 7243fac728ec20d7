import { Authenticator } from '@/platform/authenticator';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants } from '@/services/constants';
import { CoreCanceledError, CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import type { CoreSiteTokens } from '@/services/sites/authenticated-site';
import type { CoreSite } from '@/services/sites/site';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { type Lock, lockAway, type Locked, makeLock, unlock } from './lock';

const NAME = 'locked_tokens';
/** Before the id of an account: where its key of the device is noted, which has to be known when all else is deleted. */
const KEY_OF = 'biometric_key_of_';

interface Safe {
  /** The key of the device whose secret opens the lock. */
  keyId: string;
  lock: Lock;
  tokens: Locked;
}

const changes = new CoreTaskQueue();

/** A copy of an account's tokens that only the owner of the device can read. It stays when a logout deletes the tokens. */
export class LockedTokens {
  constructor(private readonly site: CoreSite) {}

  /** Takes the key of an account that needs none any more off the list that the device shows. */
  static async forgetKey(siteId: string): Promise<void> {
    const keyId = await CoreStorage.get<string>(KEY_OF + siteId);
    if (keyId) {
      await CoreStorage.remove(KEY_OF + siteId);
      await CoreUtils.ignoreErrors(Authenticator.forgetKey(keyId));
    }
  }

  async exist(): Promise<boolean> {
    return !!(await changes.run(() => this.read()));
  }

  /** Asks the owner for a new key of the device. Fails with a `CoreCanceledError` when they don't want to. */
  async create(): Promise<void> {
    const { id, infos } = this.site;
    const key = await Authenticator.createKey({
      id,
      appName: CoreConstants.CONFIG.appname,
      name: `${infos!.username} (${CoreUrl.removeUrlParts(this.site.getURL(), 'protocol')})`,
      fullName: CoreText.cleanTags(infos!.fullname),
    }).catch((error: Error) => {
      if (error.name === 'NotAllowedError') {
        throw new CoreCanceledError();
      }
    });
    if (!key) {
      throw new CoreError(Translate.instant('zelmar.biometricloginunavailable'));
    }
    const lock = await makeLock(key.secret);
    await changes.run(() => this.write({ keyId: key.id, lock }, this.site.getTokens()));
  }

  /** Replaces the copy, if there is one, by the tokens that the account has now. */
  async renew(): Promise<void> {
    const tokens = this.site.getTokens();
    await changes.run(async () => {
      const safe = await this.read();
      if (safe && tokens.token) {
        await this.write(safe, tokens);
      }
    });
  }

  /** Asks the owner. Fails when they cancel or aren't recognised. */
  async open(): Promise<CoreSiteTokens> {
    const { keyId, lock, tokens } = (await changes.run(() => this.read()))!;

    return JSON.parse(await unlock(tokens, lock, await Authenticator.getSecret(keyId)));
  }

  async delete(): Promise<void> {
    await changes.run(() => CoreSecureStorage.delete(this.site.id, NAME));
    await LockedTokens.forgetKey(this.site.id);
  }

  private async read(): Promise<Safe | undefined> {
    const text = await CoreSecureStorage.get(this.site.id, NAME);

    return text ? JSON.parse(text) : undefined;
  }

  private async write(
    { keyId, lock }: Omit<Safe, 'tokens'>,
    tokens: CoreSiteTokens,
  ): Promise<void> {
    const safe: Safe = { keyId, lock, tokens: await lockAway(JSON.stringify(tokens), lock) };
    await CoreSecureStorage.store(this.site.id, { [NAME]: JSON.stringify(safe) });
    await CoreStorage.set(KEY_OF + this.site.id, keyId);
  }
}
