import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  contentChild,
  ElementRef,
  inject,
  input,
  output,
  signal,
  TemplateRef,
} from '@angular/core';

import { CoreUtils } from '@/services/util/utils';

/**
 * One tab of `core-tabs`. Its content is made when it is shown for the first time, and then kept:
 * `<core-tab title="core.user.profile"><ng-template>...</ng-template></core-tab>`.
 */
@Component({
  selector: 'core-tab',
  template: '@if (wasShown()) { <ng-container [ngTemplateOutlet]="content()" /> }',
  styles: ':host { display: block; height: 100% } :host([hidden]) { display: none }',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    role: 'tabpanel',
    '[id]': 'id()',
    '[hidden]': '!isSelected()',
    // Else browsers show the title beside the pointer.
    '[attr.title]': 'null',
  },
})
export class CoreTabComponent {
  readonly id = input(`core-tab-${CoreUtils.getUniqueId('CoreTabComponent')}`);
  /** A lang key. */
  readonly title = input.required<string>();
  readonly class = input<string>();
  readonly icon = input<string>();
  readonly badge = input<string>();
  /** Fires each time the tab comes to be shown. */
  readonly selected = output<void>();

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly isSelected = signal(false);

  protected readonly content = contentChild.required(TemplateRef);
  protected readonly wasShown = signal(false);

  /** For `core-tabs`. */
  show(isShown: boolean): void {
    this.isSelected.set(isShown);
    if (isShown) {
      this.wasShown.set(true);
      this.selected.emit();
    }
  }
}
