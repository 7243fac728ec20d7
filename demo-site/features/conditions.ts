import { html } from '../core/html.ts';
import { signedIn, type Page, type Visit } from '../core/pages.ts';
import type { Person } from '../core/people.ts';
import type { Text } from '../core/text.ts';
import { feature, type Call } from '../feature.ts';

/** Pages on which people do what the site wants of them before they may go on. */
export default feature({
  name: 'conditions',
  seed: () => ({}),

  pages: {
    '/user/policy.php': signedIn((visit) =>
      page(visit, 'policynotagreed', {
        title: { en: 'Rules of this site', id: 'Aturan situs ini' },
        text: {
          en: 'Be kind, and hand in only your own work.',
          id: 'Bersikaplah baik, dan kumpulkan hanya pekerjaan Anda sendiri.',
        },
        button: { en: 'I agree', id: 'Saya setuju' },
      }),
    ),

    '/user/edit.php': signedIn((visit) =>
      page(visit, 'profileincomplete', {
        title: { en: 'Your profile', id: 'Profil Anda' },
        text: { en: 'Which town do you live in?', id: 'Di kota mana Anda tinggal?' },
        field: 'city',
        button: { en: 'Save', id: 'Simpan' },
      }),
    ),
  },
});

function page(
  { site, address, user, form, say }: Visit & Call,
  condition: Person['condition'],
  texts: { title: Text; text: Text; field?: 'city'; button: Text },
): Page {
  const { title, text, field, button } = texts;
  if (form) {
    if (field) {
      user[field] = String(form.get(field));
    }
    if (user.condition === condition) {
      user.condition = undefined;
    }
    return {
      title,
      body: html`<p>
        ${say({
          en: 'Thank you. You can go back to the app.',
          id: 'Terima kasih. Anda bisa kembali ke aplikasi.',
        })}
      </p>`,
    };
  }

  return {
    title,
    body: html`<form method="post" action="${site.url}${address}">
      <label
        >${say(text)}
        ${field && html`<input name="${field}" value="${user[field] ?? ''}" required />`}</label
      >
      <button type="submit">${say(button)}</button>
    </form>`,
  };
}
