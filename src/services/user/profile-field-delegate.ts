import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '@/services/delegates/delegate';
import type { CoreSignupParams, CoreSignupProfileField } from '@/services/sites/accounts.contract';
import { CoreSites } from '@/services/sites/sites';

/** A kind of field that sites can add to their profiles. */
export interface CoreUserProfileFieldHandler extends CoreDelegateHandler {
  /** The site's name of the kind, such as "menu". */
  type: string;
  /**
   * The component that shows such a field with its answer (inputs `field`, `contextLevel`, `contextInstanceId`, `courseId`)
   * and, with the input `edit`, asks for it: then `form` has a control named `nameOf(field)`, and there are `signup` and
   * `registerAuth`. The kinds that every site has need none.
   */
  getComponent?(): Type<unknown> | Promise<Type<unknown>>;
  /** An answer as the site takes it; without this, as the text that it is. */
  writeValue?(value: unknown, field: CoreSignupProfileField): string;
}

const builtIn = (
  type: string,
  writeValue?: CoreUserProfileFieldHandler['writeValue'],
): CoreUserProfileFieldHandler => ({
  name: `CoreUserProfileField_${type}`,
  type,
  isEnabled: async () => true,
  writeValue,
});

/** The fields that a site has added to its profiles. Each kind is a handler. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileFieldDelegateService extends CoreDelegate<CoreUserProfileFieldHandler> {
  constructor() {
    super('CoreUserProfileFieldDelegate', 'type');
    [
      builtIn('checkbox', (isTicked) => (isTicked ? '1' : '0')),
      builtIn('datetime', (date) =>
        String(date ? Math.floor(Date.parse(toLocalTime(String(date))) / 1000) : 0),
      ),
      builtIn('menu'),
      builtIn('text'),
      builtIn('textarea'),
    ].forEach((handler) => this.registerHandler(handler));
  }

  /** Whether the app can ask for this field. */
  isSupported({ datatype }: Pick<CoreSignupProfileField, 'datatype'>): boolean {
    return !!this.findHandler(datatype);
  }

  /** Whether one has to be filled in that the app can't ask for. */
  hasRequiredUnsupportedField(fields: CoreSignupProfileField[] = []): boolean {
    return fields.some((field) => field.required && !this.isSupported(field));
  }

  /** The component of the field's kind, if it has one of its own. */
  async getComponentFor(datatype: string): Promise<Type<unknown> | undefined> {
    await this.ready();

    return this.findHandler(datatype)?.getComponent?.();
  }

  /** The name of the field in forms. */
  nameOf({ shortname }: Pick<CoreSignupProfileField, 'shortname'>): string {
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
      .filter((field) => field.signup || !signup)
      .flatMap((field) => {
        const handler = this.findHandler(field.datatype);
        const name = this.nameOf(field);
        if (!handler || !(name in formValues)) {
          return [];
        }
        const value = formValues[name];

        return {
          type: field.datatype,
          name,
          value: handler.writeValue?.(value, field) ?? String(value ?? ''),
        };
      });
  }

  /** Before anybody has signed in, no site can have switched a kind off. */
  private findHandler(datatype: string): CoreUserProfileFieldHandler | undefined {
    return CoreSites.isLoggedIn()
      ? this.getHandler(datatype)
      : this.findRegistered(datatype).at(-1);
  }
}

export const CoreUserProfileFieldDelegate = makeSingleton(CoreUserProfileFieldDelegateService);

/** A date alone means noon here: whoever reads it further east or west then reads the same day. */
function toLocalTime(date: string): string {
  return date.includes('T') ? date : `${date}T12:00`;
}
