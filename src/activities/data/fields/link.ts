import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUrl } from '@/services/text/url';
import { CoreLinkDirective } from '@/ui/link/link';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import type { AddonModDataLink } from '../data.contract';
import { type AddonModDataFieldKind, AddonModDataFieldInput } from './field-kind';

@Component({
  selector: 'addon-mod-data-link-input',
  template: `
    <ion-input
      type="url"
      inputmode="url"
      fill="outline"
      labelPlacement="stacked"
      [label]="field().name"
      [helperText]="field().description"
      [required]="field().required"
      [value]="control().value.url"
      (ionInput)="change({ url: text($event.detail.value) })"
    />
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [label]="'addon.mod_data.linktext' | translate"
      [value]="control().value.text"
      (ionInput)="change({ text: text($event.detail.value) })"
    />
  `,
  styleUrl: './field-input.scss',
  imports: [IonInput, TranslatePipe],
  // The form changes the value, as when it shows a draft.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataLinkInputComponent extends AddonModDataFieldInput<AddonModDataLink> {
  protected readonly text = (value: string | number | null | undefined) => String(value ?? '');

  protected change(part: Partial<AddonModDataLink>): void {
    this.control().setValue({ ...this.control().value, ...part });
  }
}

/** A link in an entry. */
@Component({
  selector: 'addon-mod-data-link',
  template: `<a core-link capture [href]="href()">{{ text() }}</a>`,
  imports: [CoreLinkDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataLinkComponent {
  readonly href = input.required<string>();
  readonly text = input.required<string>();
}

export const LINK: AddonModDataFieldKind<AddonModDataLink> = {
  input: AddonModDataLinkInputComponent,
  empty: { url: '', text: '' },
  textOf: ({ url, text }) => text || url,
  markupOf: ({ url, text }) => writePlainText(`${text}\n${url}`.trim()),
  show: ({ value: { url, text } }) => {
    const href = addressOf(url);
    if (!CoreUrl.isAllowed(href, 'link')) {
      return text || url;
    }

    return {
      component: AddonModDataLinkComponent,
      data: { href, text: text || url },
      text: href,
    };
  },
  findProblem: ({ url }) =>
    !url.trim() || CoreUrl.isAllowed(addressOf(url), 'link') ? undefined : 'core.login.invalidurl',
};

/** People leave out how an address begins. */
const addressOf = (url: string) => (/^[a-z]+:/i.test(url.trim()) ? url : `https://${url}`).trim();
