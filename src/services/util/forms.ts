import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';

declare global {
  interface CoreEventsData {
    form_submitted: { form: Element; online: boolean; siteId?: string };
    form_cancelled: { form: Element; siteId?: string };
  }
}

/** Tells what became of forms, and reads them. Editors drop their drafts on these signals. */
@Injectable({ providedIn: 'root' })
export class CoreFormsProvider {
  readonly SUBMITTED = 'form_submitted';
  readonly CANCELLED = 'form_cancelled';

  /** Tells that the form's data was sent (online), or stored to be sent later. */
  triggerFormSubmittedEvent(
    form: Element | null | undefined,
    online = false,
    siteId?: string,
  ): void {
    if (form) {
      CoreEvents.trigger(this.SUBMITTED, { form, online }, siteId);
    }
  }

  /** Tells that the form was left without sending. */
  triggerFormCancelledEvent(form: Element | null | undefined, siteId?: string): void {
    if (form) {
      CoreEvents.trigger(this.CANCELLED, { form }, siteId);
    }
  }

  /**
   * The values of the form's named fields as texts. The later field of one name wins; a box that isn't ticked counts
   * as "false" only when no other field has its name.
   */
  getDataFromForm(form: HTMLFormElement): Record<string, string> {
    const data: Record<string, string> = {};

    for (const field of form.querySelectorAll<
      HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement
    >('input[name], textarea[name], select[name]')) {
      // The kit gives its controls hidden fields, also those without a name.
      if (
        !field.name ||
        field.disabled ||
        ['submit', 'button', 'reset', 'image', 'file'].includes(field.type)
      ) {
        continue;
      }
      if (field instanceof HTMLSelectElement) {
        data[field.name] = Array.from(field.selectedOptions, ({ value }) => value).join(',');
      } else if (field.type === 'checkbox' && !isTicked(field)) {
        data[field.name] ??= 'false';
      } else if (field.type === 'checkbox') {
        data[field.name] = field.getAttribute('value') ?? 'true';
      } else if (field.type !== 'radio' || isTicked(field)) {
        data[field.name] = field.value;
      }
    }

    return data;
  }
}

function isTicked(field: HTMLInputElement | HTMLTextAreaElement): boolean {
  return 'checked' in field && field.checked;
}

export const CoreForms = makeSingleton(CoreFormsProvider);
