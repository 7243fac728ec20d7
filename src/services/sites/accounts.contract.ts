import type { SiteDone, SiteFunction, SiteWarning } from './protocol.contract';

/** How a site wants its sign-up form filled. */
export interface CoreSignupSettings {
  /** Names of the name fields, in the order in which the site shows them. */
  namefields: string[];
  passwordpolicy?: string;
  /** Address of the terms to agree to. */
  sitepolicy?: string;
  recaptchapublickey?: string;
  defaultcity?: string;
  country?: string;
  extendedusernamechars?: boolean;
  profilefields?: CoreSignupProfileField[];
}

/** A field that the site has added to its profiles. */
export interface CoreSignupProfileField {
  id: number;
  shortname: string;
  name: string;
  datatype: string;
  description?: string;
  required?: boolean;
  locked?: boolean;
  signup?: boolean;
  categoryid?: number;
  categoryname?: string;
  defaultdata?: string;
  /** Settings of the field's type, such as the choices of a menu, one a line. */
  param1?: string;
  param2?: string;
  param3?: string;
  param4?: string;
  param5?: string;
}

export interface CoreSignupParams {
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  email: string;
  city?: string;
  country?: string;
  /** Where the link in the confirmation e-mail leads in the end. */
  redirect?: string;
  recaptcharesponse?: string;
  customprofilefields?: { type: string; name: string; value: string }[];
}

export interface CorePasswordResetAnswer {
  /** "dataerror", "emailpasswordconfirmnotsent", "emailpasswordconfirmnoemail", or another text when all went well. */
  status: string;
  notice: string;
  warnings?: SiteWarning[];
}

// None of these needs a login.
declare global {
  interface SiteFunctions {
    auth_email_get_signup_settings: SiteFunction<Record<never, never>, CoreSignupSettings>;
    auth_email_signup_user: SiteFunction<
      CoreSignupParams,
      { success: boolean; warnings?: SiteWarning[] }
    >;
    core_auth_is_age_digital_consent_verification_enabled: SiteFunction<
      Record<never, never>,
      SiteDone
    >;
    core_auth_is_minor: SiteFunction<{ age: number; country: string }, SiteDone>;
    core_auth_request_password_reset: SiteFunction<
      { username?: string; email?: string },
      CorePasswordResetAnswer
    >;
    core_auth_resend_confirmation_email: SiteFunction<
      { username: string; password: string; redirect?: string },
      { status: boolean; warnings?: SiteWarning[] }
    >;
  }
}
