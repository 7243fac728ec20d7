/*
 * Serves the pages on which people sign in, sign out and change or reset passwords, and trades
 * keys for the tokens of the app. Pages sign somebody in by setting visit.user. Keys come from
 * issueSecret and are used up by useSecret, each under its own kind, so that a key for a reset
 * can't sign in a device. A sign-on in the browser starts at launch.php, which hands the app
 * either tokens or a short-lived key; with a key, the app then calls
 * tool_mobile_get_tokens_for_launch.
 */
import { createHash } from 'node:crypto';
import { SIGN_ON_KEY } from '../../src/login/custom-urls/login-keys.contract.ts';
import { appAddress, OTHER_NETWORK, showLoginCodes } from './login-codes.ts';
import { html, type Html } from '../core/html.ts';
import { checkLogin, issueTokens } from '../core/login.ts';
import { pathInside, signedIn, type Page, type Visit } from '../core/pages.ts';
import { hashPassword, isPassword, type Person } from '../core/people.ts';
import { refuse, Refusal } from '../core/refusal.ts';
import { endSessions, findSecret, issueSecret, useSecret } from '../core/secrets.ts';
import type { DemoSite } from '../core/site.ts';
import { feature, type Call } from '../feature.ts';

/** How long the app has to fetch the tokens of somebody who has signed in with a browser, in seconds. */
const LAUNCH_KEY_LIFETIME = 180;

/** Signing in with a browser, and everything about passwords. */
export default feature({
  name: 'sign-in-pages',
  seed: () => ({}),

  pages: {
    '/login/index.php': (visit) => {
      const target = visit.query.get('urltogo');
      // A form means that the page was sent, not just opened. A refused login shows the page again
      // with the reason.
      if (visit.form) {
        try {
          visit.user = checkLogin(visit.site, field(visit, 'username'), field(visit, 'password'));
        } catch (error) {
          return loginPage(visit, refusalText(error, visit));
        }
      }
      // Who is signed in already goes straight on, without seeing the form.
      return visit.user ? { redirect: pathInside(visit.site, target) } : loginPage(visit);
    },

    /** Asks first: a link anywhere could lead here. */
    '/login/logout.php': (visit) => {
      // Only sending the form signs out. It has no fields, just the button.
      if (visit.user && !visit.form) {
        const question = visit.say({ en: 'Do you want to sign out?', id: 'Anda ingin keluar?' });
        return {
          title: { en: 'Sign out', id: 'Keluar' },
          body: html`<p>${question}</p>
            ${form(visit, [])}`,
        };
      }
      visit.user = undefined;
      return { redirect: '/login/index.php' };
    },

    /** Where the app sends people whom it signs in by itself: the key works once. */
    '/login/key.php': (visit) => {
      const secret = useSecret(visit.site, 'login', visit.query.get('key') ?? '');
      // A key that is used up or unknown changes nothing: whoever was signed in stays so, and the
      // redirect follows either way.
      visit.user = secret ? visit.site.person(secret.userid) : visit.user;
      return { redirect: pathInside(visit.site, visit.query.get('urltogo')) };
    },

    '/login/change_password.php': signedIn(changePassword),

    /** Where the link of a password reset leads. */
    '/login/reset_password.php': (visit) => {
      const { site, query } = visit;
      const key = query.get('key') ?? '';
      // Only looks the key up. Opening the link or sending an empty password therefore doesn't use
      // it up; that happens below, once there is a new password.
      if (!findSecret(site, 'reset', key)) {
        refuse('invalidrecord', {
          en: 'This link has expired. Please ask for a new one in the app.',
          id: 'Tautan ini sudah kedaluwarsa. Silakan minta yang baru lewat aplikasi.',
        });
      }
      const password = visit.form && field(visit, 'newpassword');
      if (password) {
        // The key was found just above and nothing is awaited in between, so it's still there.
        const person = site.person(useSecret(site, 'reset', key)!.userid)!;
        setPassword(site, person, password);
        // Comes after setPassword, which ends the sessions that the person had.
        visit.user = person;
        return passwordChanged(visit);
      }
      return { title: newPasswordTitle, body: form(visit, [newPassword(visit)]) };
    },

    /** Where the link of a sign-up leads. */
    '/login/confirm.php': (visit) => {
      const { site, query, say } = visit;
      // Used up at the first visit, so opening the link again is refused as 'invalidrecord'.
      const secret = useSecret(site, 'confirm', query.get('key') ?? '');
      // Without a secret the lookup runs with id 0, which no seeded person has, and refuse ends
      // the visit.
      const person = site.person(secret?.userid ?? 0) ?? refuse('invalidrecord');
      person.status = 'active';
      visit.user = person;
      return {
        title: { en: 'Your account is confirmed', id: 'Akun Anda sudah dikonfirmasi' },
        body: html`<p>
          <a class="button" href="${site.url}${pathInside(site, secret?.redirect ?? null)}"
            >${say({ en: 'Continue', id: 'Lanjut' })}</a
          >
        </p>`,
      };
    },

    /** The site's part of a sign-on in the browser: it hands the app its tokens by the app's own scheme. */
    '/admin/tool/mobile/launch.php': signedIn((visit) => {
      const { site, query, user, say } = visit;
      const scheme = query.get('urlscheme') ?? '';
      const passport = query.get('passport');
      // The scheme has to be one of the site's own, as the answer with the way in is sent to it.
      // People with an open condition, such as a password to change, get no tokens until that is
      // settled.
      if (!site.settings.appSchemes.includes(scheme) || !passport || user.condition) {
        // The condition goes first, so that the app learns what the person has to do.
        refuse(user.condition ?? 'invalidparameter');
      }
      // Ties the answer to this site and to the passport that the app sent along, so that the app
      // can tell whether it belongs to its own request.
      const signature = createHash('md5')
        .update(site.url + passport)
        .digest('hex');
      // Three parts when the tokens themselves are handed over (signature, token, private token),
      // two when it's a key.
      const answer = Buffer.from([signature, ...waysIn(visit, passport)].join(':::')).toString(
        'base64',
      );
      const address = appAddress(site, `${scheme}://token=${answer}`);
      return {
        title: { en: 'You are signed in', id: 'Anda sudah masuk' },
        body: html`<meta http-equiv="refresh" content="0; url=${address}" />
          <p>
            ${say({
              en: 'The app opens by itself. If it doesn’t, tap here:',
              id: 'Aplikasi akan terbuka sendiri. Kalau tidak, ketuk di sini:',
            })}
          </p>
          <p>
            <a class="button" href="${address}"
              >${say({ en: 'Open the app', id: 'Buka aplikasi' })}</a
            >
          </p>`,
      };
    }),

    '/user/login_code.php': signedIn(showLoginCodes),
  },

  openFunctions: {
    tool_mobile_get_tokens_for_qr_login: ({ qrloginkey, userid }, { site }) => {
      // Checked before the lookup: this key was never issued, so it would otherwise end as
      // 'invalidkey' like the expired code.
      if (qrloginkey === OTHER_NETWORK) {
        refuse('ipmismatch');
      }
      // The key is used up even if the user id turns out not to match.
      const person = site.person(useSecret(site, 'code', qrloginkey)?.userid ?? 0);
      return person && person.id === userid ? issueTokens(site, person) : refuse('invalidkey');
    },

    tool_mobile_get_tokens_for_launch: ({ loginkey, passport }, { site }) => {
      // Cuts off the prefix that waysIn puts before the key.
      const secret = useSecret(site, 'launch', String(loginkey).slice(SIGN_ON_KEY.length));
      // The passport has to be the one that launch.php was opened with. A wrong one uses up the
      // key too.
      const person = secret?.passport === passport ? site.person(secret?.userid ?? 0) : undefined;
      return person ? issueTokens(site, person) : refuse('invalidkey');
    },
  },
});

/** The tokens for the app. An address of the web stays in the browser's history, so it has a key that works once. */
function waysIn({ site, user, now }: Visit & Call, passport: string): string[] {
  // Without an address the app is opened by its own scheme and gets its tokens directly.
  if (!site.settings.appUrl) {
    const { token, privatetoken } = issueTokens(site, user);
    return [token, privatetoken];
  }
  // With now at 1000 the key is good until 1180.
  const expires = now + LAUNCH_KEY_LIFETIME;

  return [SIGN_ON_KEY + issueSecret(site, { kind: 'launch', userid: user.id, passport, expires })];
}

const newPasswordTitle = { en: 'Choose a new password', id: 'Buat kata sandi baru' };

function loginPage(visit: Visit, problem = ''): Page {
  const username = visit.say({ en: 'User name', id: 'Nama pengguna' });
  const password = visit.say({ en: 'Password', id: 'Kata sandi' });
  return {
    title: { en: 'Sign in', id: 'Masuk' },
    body: form(
      visit,
      [
        html`<label>${username} <input name="username" autocomplete="username" required /></label>`,
        html`<label
          >${password}
          <input name="password" type="password" autocomplete="current-password" required
        /></label>`,
      ],
      problem,
    ),
  };
}

/**
 * Shows the form, checks what was sent, and ends with the page from passwordChanged. Mistakes
 * bring the form back with a message.
 */
function changePassword(visit: Visit & Call): Page {
  const { site, user, say, query } = visit;
  // Where the button of passwordChanged leads. It shows that page again and not the form, so the
  // app doesn't take the change for unfinished.
  if (query.get('return') === '1') {
    return passwordChanged(visit);
  }
  let problem = '';
  if (visit.form) {
    const password = field(visit, 'newpassword');
    // The current password is checked first, so the rules for the new one are explained only to
    // somebody who knows the old one.
    if (!isPassword(field(visit, 'password'), user.password)) {
      // The refusal is made only for its text; throwing it would replace the form with an error
      // page.
      problem = refusalText(new Refusal('invalidlogin'), visit);
    } else if (password.length < 8 || isPassword(password, user.password)) {
      // For 'student2', whose password is the user name, 'student2' has the 8 characters and is
      // still turned down, being the old one.
      problem = say({
        en: 'The new password needs 8 characters and has to differ from the old one.',
        id: 'Kata sandi baru harus minimal 8 karakter dan berbeda dari yang lama.',
      });
    } else {
      setPassword(site, user, password);
      return passwordChanged(visit);
    }
  }
  const current = html`<label
    >${say({ en: 'Current password', id: 'Kata sandi sekarang' })}
    <input name="password" type="password" autocomplete="current-password" required
  /></label>`;
  return { title: newPasswordTitle, body: form(visit, [current, newPassword(visit)], problem) };
}

/** No password field, but a button that leads on: by this the app knows that it's done. */
function passwordChanged({ site, say }: Visit): Page {
  // The form has no method, so the browser sends it as GET and the address ends in '?return=1'.
  return {
    title: { en: 'Your password has been changed', id: 'Kata sandi Anda sudah diganti' },
    body: html`<form action="${site.url}/login/change_password.php">
      <input type="hidden" name="return" value="1" />
      <button type="submit">${say({ en: 'Continue', id: 'Lanjut' })}</button>
    </form>`,
  };
}

function setPassword(site: DemoSite, person: Person, password: string): void {
  person.password = hashPassword(password);
  // Other conditions stay: a new password doesn't agree to the rules or complete a profile.
  if (person.condition === 'forcepasswordchangenotice') {
    person.condition = undefined;
  }
  endSessions(site, person.id);
}

/**
 * The name 'newpassword' is what both pages read. The minimum length here is only a hint to the
 * browser, so changePassword checks it again.
 */
function newPassword({ say }: Visit): Html {
  return html`<label
    >${say({ en: 'New password', id: 'Kata sandi baru' })}
    <input name="newpassword" type="password" minlength="8" autocomplete="new-password" required
  /></label>`;
}

/** A form that is sent to the page's own address. */
export function form({ site, address, say }: Visit, fields: Html[], problem = ''): Html {
  // An empty problem leaves out the alert altogether.
  return html`${problem && html`<p role="alert">${problem}</p>`}
    <form method="post" action="${site.url}${address}">
      ${fields}
      <button type="submit">${say({ en: 'Continue', id: 'Lanjut' })}</button>
    </form>`;
}

/**
 * A form that wasn't sent and a missing field both give an empty string, so callers needn't tell
 * them apart.
 */
export function field(visit: Visit, name: string): string {
  return String(visit.form?.get(name) ?? '');
}

/**
 * Only refusals are meant for people to read. Anything else is thrown again and ends up in the
 * server's log.
 */
function refusalText(error: unknown, { language }: Visit): string {
  if (error instanceof Refusal) {
    return error.record(language).message;
  }
  throw error;
}
