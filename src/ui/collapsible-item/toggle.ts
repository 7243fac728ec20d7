import {
  ChangeDetectionStrategy,
  Component,
  input,
  output,
  ViewEncapsulation,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** The button under a collapsed content. Its styles also collapse the content around it. */
@Component({
  selector: 'core-collapsible-toggle',
  template: `
    <button type="button" [attr.aria-expanded]="isExpanded()" (click)="toggle($event)">
      {{ (isExpanded() ? 'core.showless' : 'core.showmore') | translate }}
      <ion-icon [name]="isExpanded() ? 'fas-chevron-up' : 'fas-chevron-down'" aria-hidden="true" />
    </button>
  `,
  styleUrl: './toggle.scss',
  encapsulation: ViewEncapsulation.None,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCollapsibleToggleComponent {
  readonly isExpanded = input(false);
  readonly toggled = output<void>();

  /** The item around the content may open something itself. */
  protected toggle(event: Event): void {
    event.stopPropagation();
    this.toggled.emit();
  }
}
