import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import type { CoreWSError } from '@/services/errors/errors';
import type { CorePasswordResetAnswer } from '@/services/sites/accounts.contract';
import { CoreWS } from '@/services/sites/ws';
import { CoreText } from '@/services/text/text';

/** The app's setting that holds when a new password was last asked for, by the address of the site. */
export const PASSWORD_RESETS = 'password-resets';

export async function readPasswordResets(): Promise<Record<string, number>> {
  return CoreText.parseJSON(await CoreConfig.get(PASSWORD_RESETS, '{}'), {});
}

export async function notePasswordReset(siteUrl: string): Promise<void> {
  const resets = { ...(await readPasswordResets()), [siteUrl]: Date.now() };
  await CoreConfig.set(PASSWORD_RESETS, JSON.stringify(resets));
}

export const isRecent = (time = 0) => time > Date.now() - CoreConstants.MILLISECONDS_HOUR;

export async function forgetOldPasswordResets(): Promise<void> {
  const resets = Object.entries(await readPasswordResets());
  const recent = resets.filter(([, time]) => isRecent(time));
  if (recent.length === resets.length) {
    return;
  }
  if (recent.length) {
    await CoreConfig.set(PASSWORD_RESETS, JSON.stringify(Object.fromEntries(recent)));
  } else {
    await CoreConfig.delete(PASSWORD_RESETS);
  }
}

export function askForNewPassword(
  siteUrl: string,
  username?: string,
  email?: string,
): Promise<CorePasswordResetAnswer> {
  const params = {
    ...(username?.trim() && { username: username.trim() }),
    ...(email?.trim() && { email: email.trim() }),
  };

  return CoreWS.callAjax('core_auth_request_password_reset', params, { siteUrl });
}

/** Whether the site sends new passwords for the app. An empty request tells: only sites that can will examine it. */
export async function offersPasswordReset(siteUrl: string): Promise<boolean> {
  try {
    await askForNewPassword(siteUrl);
    return true;
  } catch (error) {
    const { available, errorcode } = error as CoreWSError;
    return (
      available === 1 || (!!errorcode && !['invalidrecord', 'unknownfunction'].includes(errorcode))
    );
  }
}
