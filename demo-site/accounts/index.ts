import type { SiteWarning } from '../../src/services/sites/protocol.contract.ts';
import { hashPassword, isPassword, type Person } from '../core/people.ts';
import { readAnswers } from '../core/profile-answers.ts';
import { need, refuse } from '../core/refusal.ts';
import { issueSecret } from '../core/secrets.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { feature, type OpenCall } from '../feature.ts';
import { profileFields } from '../core/profile-fields.ts';

const hour = 3_600;
const consentAge = 13;
const passwordLength = 8;
const isEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** Signing up, confirming an account, and forgotten passwords. */
export default feature({
  name: 'accounts',
  seed: () => ({}),

  openFunctions: {
    auth_email_get_signup_settings: (_, { site, say }) => {
      requireSignup(site);
      return {
        namefields: ['firstname', 'lastname'],
        passwordpolicy: say({
          en: `At least ${passwordLength} characters.`,
          id: `Minimal ${passwordLength} karakter.`,
        }),
        sitepolicy: site.settings.config.sitepolicy,
        defaultcity: 'Jakarta',
        country: 'ID',
        extendedusernamechars: false,
        profilefields: profileFields.map(({ type, name, ...field }, index) => ({
          ...field,
          id: index + 1,
          name: say(name),
          datatype: type,
          signup: true,
          categoryid: 1,
          categoryname: say({ en: 'School', id: 'Sekolah' }),
        })),
      };
    },

    auth_email_signup_user: (params, call) => {
      requireSignup(call.site);
      need(params, 'username', 'password', 'firstname', 'lastname', 'email');
      const username = params.username.trim().toLowerCase();
      const email = params.email.trim();
      const warnings = problemsOf({ username, email, password: params.password }, call);
      if (warnings.length) {
        return { success: false, warnings };
      }
      const { site, now } = call;
      const person: Person = {
        id: 1 + Math.max(...site.state.people.map(({ id }) => id)),
        username,
        password: hashPassword(params.password),
        firstname: params.firstname,
        lastname: params.lastname,
        email,
        city: params.city,
        country: params.country,
        answers: readAnswers(params.customprofilefields),
        status: 'unconfirmed',
        preferences: {},
        firstaccess: now,
        lastaccess: now,
      };
      site.state.people.push(person);
      sendConfirmation(person, params.redirect, call);
      return { success: true };
    },

    core_auth_is_age_digital_consent_verification_enabled: (_, { site }) => ({
      status: !!site.settings.publicConfig.agedigitalconsentverification,
    }),

    core_auth_is_minor: ({ age }) => ({ status: age < consentAge }),

    core_auth_resend_confirmation_email: (params, call) => {
      need(params, 'username', 'password');
      const person = call.site.personNamed(params.username.trim().toLowerCase());
      if (!person || !isPassword(params.password, person.password)) {
        refuse('invalidlogin');
      }
      if (person.status !== 'unconfirmed') {
        const message = {
          en: 'Your account is confirmed already.',
          id: 'Akun Anda sudah dikonfirmasi.',
        };
        return {
          status: false,
          warnings: [warning(call, 'username', 'alreadyconfirmed', message)],
        };
      }
      sendConfirmation(person, params.redirect, call);
      return { status: true };
    },

    core_auth_request_password_reset: ({ username, email }, call) => {
      const { site, say } = call;
      if (!username && !email) {
        refuse('invalidparameter');
      }
      if (!username && !isEmail(email!)) {
        return { status: 'dataerror', notice: '', warnings: [wrongEmail(call)] };
      }
      const person = site.state.people.find((entry) =>
        username
          ? entry.username === username.toLowerCase()
          : entry.email.toLowerCase() === email!.toLowerCase(),
      );
      if (person && !person.email) {
        return {
          status: 'emailpasswordconfirmnoemail',
          notice: say({
            en: 'Your account has no e-mail address. Please ask the school office.',
            id: 'Akun Anda tidak punya alamat email. Silakan hubungi tata usaha sekolah.',
          }),
        };
      }
      if (person?.status === 'active') {
        const expires = call.now + hour;
        const key = issueSecret(site, { kind: 'reset', userid: person.id, expires });
        site.sendMail({
          to: person.email,
          subject: say({ en: 'Choose a new password', id: 'Buat kata sandi baru' }),
          link: `${site.url}/login/reset_password.php?key=${key}`,
        });
      }
      // The same words for everybody, so that nobody learns who has an account.
      return {
        status: 'emailpasswordconfirmmaybesent',
        notice: say({
          en: 'If we know this account, an e-mail with a link is on its way. The link works for an hour.',
          id: 'Kalau akun ini terdaftar, email berisi tautan sedang dikirim. Tautannya berlaku satu jam.',
        }),
      };
    },
  },
});

function requireSignup(site: DemoSite): void {
  if ((site.settings.publicConfig.registerauth ?? 'email') !== 'email') {
    refuse('nopermissions');
  }
}

function problemsOf(
  { username, email, password }: Pick<Person, 'username' | 'email' | 'password'>,
  call: OpenCall,
): SiteWarning[] {
  const { people } = call.site.state;
  const warnings: SiteWarning[] = [];
  if (!/^[-.@_a-z0-9]+$/.test(username)) {
    const message = {
      en: 'A user name has only letters, digits and - . @ _',
      id: 'Nama pengguna hanya berisi huruf, angka, dan - . @ _',
    };
    warnings.push(warning(call, 'username', 'invalidusername', message));
  }
  if (people.some((person) => person.username === username)) {
    const message = { en: 'This user name is taken.', id: 'Nama pengguna ini sudah dipakai.' };
    warnings.push(warning(call, 'username', 'usernameexists', message));
  }
  if (password.length < passwordLength) {
    const message = { en: 'The password is too short.', id: 'Kata sandi terlalu pendek.' };
    warnings.push(warning(call, 'password', 'errorminpasswordlength', message));
  }
  if (!isEmail(email)) {
    warnings.push(wrongEmail(call));
  } else if (people.some((person) => person.email.toLowerCase() === email.toLowerCase())) {
    const message = {
      en: 'Somebody has signed up with this e-mail address already.',
      id: 'Alamat email ini sudah terdaftar.',
    };
    warnings.push(warning(call, 'email', 'emailexists', message));
  }
  return warnings;
}

function wrongEmail(call: OpenCall): SiteWarning {
  const message = { en: 'This is no e-mail address.', id: 'Ini bukan alamat email.' };
  return warning(call, 'email', 'invalidemail', message);
}

function warning(call: OpenCall, item: string, warningcode: string, message: Text): SiteWarning {
  return { item, warningcode, message: call.say(message) };
}

function sendConfirmation(person: Person, redirect: string | undefined, call: OpenCall): void {
  const key = issueSecret(call.site, { kind: 'confirm', userid: person.id, redirect });
  call.site.sendMail({
    to: person.email,
    subject: call.say({ en: 'Please confirm your account', id: 'Silakan konfirmasi akun Anda' }),
    link: `${call.site.url}/login/confirm.php?key=${key}`,
  });
}
