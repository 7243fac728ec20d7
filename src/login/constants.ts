/** Settings of the login screens. */
export const ONBOARDING_DONE = 'onboarding_done';
export const QRCODE_INFO_DONE = 'qrcode_info_done';
/** For developers: shows the form also where a site hides it. */
export const ALWAYS_SHOW_LOGIN_FORM = 'always_show_login_form';
/** For developers: offers the sites that are still being prepared. */
export const STAGING_SITES = 'CoreSettingsStagingSites';

/** Events of the login screens. */
export const ALWAYS_SHOW_LOGIN_FORM_CHANGED = 'always_show_login_form_changed';
export const APP_UNSUPPORTED_CHURN = 'app_unsupported_churn';
export const USERNAME_SUGGESTED = 'login_username_suggested';

/** What a site can switch off, as its list of disabled features names it. */
export const EMAIL_SIGNUP_FEATURE_NAME = 'CoreLoginEmailSignup';
export const FORGOTTEN_PASSWORD_FEATURE_NAME = 'NoDelegate_ForgottenPassword';
export const IDENTITY_PROVIDERS_FEATURE_NAME = 'NoDelegate_IdentityProviders';
/** Followed by the provider's id. */
export const IDENTITY_PROVIDER_FEATURE_NAME_PREFIX = 'NoDelegate_IdentityProvider_';

export const FAQ_URL_IMAGE_HTML =
  '<img src="assets/img/login/faq_url.svg" role="presentation" alt="">';
export const FAQ_QRCODE_IMAGE_HTML =
  '<img src="assets/img/login/faq_qrcode.svg" role="presentation" alt="">';

/** The site in our examples. */
export const EXAMPLE_SITE = 'campus.example';

export const MAKER_WEBSITE_URL = 'https://tavrek.example';

/** How people sign in to a site: the `typeoflogin` of its public configuration. */
export enum TypeOfLogin {
  APP = 1,
  BROWSER = 2,
  /** In a browser inside the app. */
  EMBEDDED = 3,
}

/** What the QR codes of a site do: the `tool_mobile_qrcodetype` of its public configuration. */
export enum CoreSiteQRCodeType {
  QR_CODE_DISABLED = 0,
  QR_CODE_URL = 1,
  QR_CODE_LOGIN = 2,
}

declare global {
  interface CoreEventsData {
    always_show_login_form_changed: { value: boolean };
    login_username_suggested: { siteUrl: string; username: string };
    app_unsupported_churn: {
      siteUrl: string;
      debug?: import('@/services/errors/errors').CoreErrorDebug;
    };
  }
}
