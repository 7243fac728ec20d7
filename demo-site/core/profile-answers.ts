import type { CoreSignupParams } from '../../src/services/sites/accounts.contract.ts';
import { markupOf } from '../messages/markup.ts';
import { profileFields, toAnswer } from './profile-fields.ts';
import { html, type Html } from './html.ts';
import type { Visit } from './pages.ts';
import type { Person } from './people.ts';

type Answers = NonNullable<CoreSignupParams['customprofilefields']>;

/** What somebody has answered to the school's own questions. A date that wasn't given is 0. */
export function readAnswers(fields: Answers = []): Record<string, string> {
  const isAnswer = ({ type, value }: Answers[number]) =>
    value && !(type === 'datetime' && value === '0');

  return Object.fromEntries(
    fields
      .filter(isAnswer)
      .map(({ name, value }) => [name.replace('profile_field_', ''), markupOf(value)]),
  );
}

/** The town, and all that the school asks itself. */
export function profileInputs({ say, user }: Visit): Html[] {
  const town = say({ en: 'Town', id: 'Kota' });

  return [
    html`<label>${town} <input name="city" value="${user?.city}" required /></label>`,
    ...profileFields.map((field) => html`<label>${say(field.name)} ${inputFor(field)}</label>`),
  ];
}

/** What is left empty stays as it was. */
export function saveProfile(person: Person, form: FormData): void {
  person.city = String(form.get('city'));
  const fields = profileFields.map(({ type, shortname }) => {
    const value = String(form.get(shortname) ?? '');

    return {
      type,
      name: shortname,
      value: type === 'datetime' && value ? toAnswer(value) : value,
    };
  });
  person.answers = { ...person.answers, ...readAnswers(fields) };
}

function inputFor({ type, shortname, param1 = '' }: (typeof profileFields)[number]): Html {
  switch (type) {
    case 'menu':
      return html`<select name="${shortname}">
        <option></option>
        ${param1.split('\n').map((choice) => html`<option>${choice}</option>`)}
      </select>`;
    case 'textarea':
      return html`<textarea name="${shortname}"></textarea>`;
    case 'checkbox':
      return html`<input name="${shortname}" type="checkbox" value="1" />`;
    default:
      return html`<input name="${shortname}" type="${type === 'datetime' ? 'date' : 'text'}" />`;
  }
}
