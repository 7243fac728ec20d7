import { html, type Html } from '../core/html.ts';
import type { Visit } from '../core/pages.ts';
import type { Text } from '../core/text.ts';
import { feature } from '../feature.ts';
import accounts from '../accounts/index.ts';
import { field, form } from '../sign-in-pages/index.ts';

const { auth_email_signup_user: signUp, core_auth_request_password_reset: resetPassword } =
  accounts.openFunctions!;

const username = { en: 'User name', id: 'Nama pengguna' };

/** Where browsers ask for a new account or a new password. The app has functions for the same. */
export default feature({
  name: 'account-pages',
  seed: () => ({}),

  pages: {
    '/login/signup.php': (visit) => {
      const title = { en: 'Create an account', id: 'Buat akun' };
      const fields = [
        input(visit, 'firstname', { en: 'First name', id: 'Nama depan' }),
        input(visit, 'lastname', { en: 'Last name', id: 'Nama belakang' }),
        input(visit, 'email', { en: 'E-mail address', id: 'Alamat email' }),
        input(visit, 'username', username),
        input(visit, 'password', { en: 'Password', id: 'Kata sandi' }, 'password'),
      ];
      if (!visit.form) {
        return { title, body: form(visit, fields) };
      }

      const answer = signUp!(
        {
          firstname: field(visit, 'firstname'),
          lastname: field(visit, 'lastname'),
          email: field(visit, 'email'),
          username: field(visit, 'username'),
          password: field(visit, 'password'),
        },
        visit,
      );
      const { success, warnings = [] } = answer as Awaited<typeof answer>;
      const problem = warnings.map(({ message }) => message).join(' ');
      const sent = {
        en: 'Open the link in the e-mail that we have sent you. Then you can sign in.',
        id: 'Buka tautan dalam email yang kami kirim. Setelah itu Anda bisa masuk.',
      };
      return {
        title,
        body: success ? html`<p>${visit.say(sent)}</p>` : form(visit, fields, problem),
      };
    },

    '/login/forgot_password.php': (visit) => {
      const title = { en: 'Forgotten password', id: 'Lupa kata sandi' };
      if (!visit.form) {
        return { title, body: form(visit, [input(visit, 'username', username)]) };
      }
      const answer = resetPassword!({ username: field(visit, 'username') }, visit);
      return { title, body: html`<p>${(answer as Awaited<typeof answer>).notice}</p>` };
    },
  },
});

/** A field, with what was entered in it before. */
function input(visit: Visit, name: string, label: Text, type = 'text'): Html {
  return html`<label
    >${visit.say(label)}
    <input
      name="${name}"
      type="${type}"
      value="${type === 'text' ? field(visit, name) : ''}"
      required
  /></label>`;
}
