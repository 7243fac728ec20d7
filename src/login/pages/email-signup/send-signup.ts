import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreSignupSettings } from '@/services/sites/accounts.contract';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import { CoreWS } from '@/services/sites/ws';
import { CoreText } from '@/services/text/text';
import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import { CoreObject } from '@/services/util/object';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoginHelper } from '../../login-helper';

/** The site finds fault with what was entered, maybe in a field that it names. */
export class SignupRefusal extends CoreError {
  constructor(
    message: string | undefined,
    readonly field?: string,
  ) {
    super(message);
  }
}

/** What somebody has entered. The site may ask for more. */
export interface SignupValues extends Record<string, unknown> {
  username: string;
  password: string;
  email: string;
  firstname?: string;
  lastname?: string;
  city: string;
  country: string;
  recaptcharesponse: string;
}

/** Has the site make the account. Answers the address to which it sends the link that confirms it. */
export async function sendSignup(
  siteUrl: string,
  values: SignupValues,
  { profilefields }: CoreSignupSettings,
  launchUrl?: string,
): Promise<string> {
  const email = values.email.trim();
  const params = CoreObject.withoutUndefined({
    username: values.username.trim().toLowerCase(),
    password: values.password,
    firstname: CoreText.cleanTags(values.firstname),
    lastname: CoreText.cleanTags(values.lastname),
    email,
    city: CoreText.cleanTags(values.city),
    country: values.country,
    // The link in the e-mail then leads back into the app.
    redirect: launchUrl
      ? await CoreLoginHelper.prepareForSSOLogin(siteUrl, undefined, launchUrl)
      : undefined,
    recaptcharesponse: values.recaptcharesponse || undefined,
    customprofilefields: await CoreUserProfileFieldDelegate.getDataForFields(
      profilefields,
      true,
      'email',
      values,
    ),
  });
  const { success, warnings } = await CoreWS.callAjax('auth_email_signup_user', params, {
    siteUrl,
  });
  if (!success) {
    throw new SignupRefusal(reasonOf(warnings?.[0]), warnings?.[0]?.item);
  }
  // The link in the e-mail also signs the browser in.
  await CoreUtils.ignoreErrors(noteBrowserSession(siteUrl));

  return email;
}

function reasonOf(warning?: { item?: string; message?: string }): string | undefined {
  const isCaptcha =
    warning?.message === 'incorrect-captcha-sol' ||
    (!warning?.message && warning?.item === 'recaptcharesponse');

  return isCaptcha ? Translate.instant('core.login.recaptchaincorrect') : warning?.message;
}
