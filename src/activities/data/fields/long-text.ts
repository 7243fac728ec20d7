import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreText } from '@/services/text/text';
import { CoreDom } from '@/services/util/dom';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { type AddonModDataFieldKind, AddonModDataFieldInput, ownerOf } from './field-kind';

@Component({
  selector: 'addon-mod-data-long-text-input',
  template: `
    <p aria-hidden="true" [core-mark-required]="field().required">{{ field().name }}</p>
    @if (field().required) {
      <span class="sr-only">{{ 'core.required' | translate }}</span>
    }
    <core-rich-text-editor
      component="mod_data"
      [componentId]="database().cmid"
      [name]="'field_' + field().id"
      [control]="control()"
      [placeholder]="field().name"
    />
    @if (field().description) {
      <p class="help">{{ field().description }}</p>
    }
  `,
  styleUrl: './field-input.scss',
  imports: [CoreMarkRequiredComponent, CoreRichTextEditorComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataLongTextInputComponent extends AddonModDataFieldInput<string> {}

export const LONG_TEXT: AddonModDataFieldKind<string> = {
  input: AddonModDataLongTextInputComponent,
  empty: '',
  markupOf: (value) => value,
  textOf: (value) => CoreText.cleanTags(value, { singleLine: true }),
  // It may be a picture.
  isEmpty: (value) => CoreDom.htmlIsBlank(value),
  show: ({ value: text }, database) => ({
    component: CoreFormatTextComponent,
    data: { text, ...ownerOf(database) },
  }),
};
