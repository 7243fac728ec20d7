/*
 * Shows a form to somebody signed in, and lifts the condition that holds them up once they send
 * it. Both addresses share `page`, which serves the form and also takes it in. The condition is
 * kept on the person, so this feature has no data of its own.
 */
import { html, type Html } from '../core/html.ts';
import { signedIn, type Page, type Visit } from '../core/pages.ts';
import type { Person } from '../core/people.ts';
import { profileInputs, saveProfile } from '../core/profile-answers.ts';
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
        text: {
          en: 'Your school wants to know a bit more about you.',
          id: 'Sekolah Anda ingin mengenal Anda sedikit lebih jauh.',
        },
        fields: profileInputs(visit),
        // Runs only when the form comes back, not when it is shown.
        save: (form) => saveProfile(visit.user, form),
        button: { en: 'Save', id: 'Simpan' },
      }),
    ),
  },
});

function page(
  { site, address, user, form, say }: Visit & Call,
  condition: Person['condition'],
  texts: { title: Text; text: Text; fields?: Html[]; save?(form: FormData): void; button: Text },
): Page {
  const { title, text, fields = [], save, button } = texts;
  // The form posts to its own address, so the same page is called again, this time with `form`
  // set.
  if (form) {
    // Saving comes first: if it throws, the condition stays.
    save?.(form);
    // Lifts only the condition that this page is for. Somebody with 'profileincomplete' who agrees
    // to the rules still has to fill in the profile.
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
      <p>${say(text)}</p>
      ${fields}
      <button type="submit">${say(button)}</button>
    </form>`,
  };
}
