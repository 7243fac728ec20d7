import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreSignupParams, CoreSignupProfileField } from '@/services/sites/accounts.contract';

/** What the app can ask for, and how each kind of value is written for the site. */
const WRITERS: Record<string, (value: unknown) => string> = {
  checkbox: (isTicked) => (isTicked ? '1' : '0'),
  datetime: (date) => String(date ? Math.floor(Date.parse(toLocalTime(String(date))) / 1000) : 0),
  menu: String,
  text: String,
  textarea: String,
};

/** The fields that a site has added to its profiles, when people fill them in. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileFieldDelegateService {
  /** Whether the app can ask for this field. */
  isSupported({ datatype }: CoreSignupProfileField): boolean {
    return Object.hasOwn(WRITERS, datatype);
  }

  /** Whether one has to be filled in that the app can't ask for. */
  hasRequiredUnsupportedField(fields: CoreSignupProfileField[] = []): boolean {
    return fields.some((field) => field.required && !this.isSupported(field));
  }

  /** The name of the field in forms. */
  nameOf({ shortname }: CoreSignupProfileField): string {
    return `profile_field_${shortname}`;
  }

  /** What somebody has entered, as the site takes it. Without an account yet, only the fields for that count. */
  async getDataForFields(
    fields: CoreSignupProfileField[] = [],
    signup: boolean,
    _registerAuth: string,
    formValues: Record<string, unknown>,
  ): Promise<NonNullable<CoreSignupParams['customprofilefields']>> {
    return fields
      .filter((field) => (field.signup || !signup) && this.isSupported(field))
      .filter((field) => this.nameOf(field) in formValues)
      .map((field) => {
        const name = this.nameOf(field);
        return { type: field.datatype, name, value: WRITERS[field.datatype](formValues[name]) };
      });
  }
}

export const CoreUserProfileFieldDelegate = makeSingleton(CoreUserProfileFieldDelegateService);

/** A date alone means midnight here, and not in London. */
function toLocalTime(date: string): string {
  return date.includes('T') ? date : `${date}T00:00`;
}
