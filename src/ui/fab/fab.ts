import { ChangeDetectionStrategy, Component, ViewEncapsulation } from '@angular/core';

/**
 * Places the button for a screen's main action where a thumb reaches it. It stands in the page's content:
 * `<core-fab slot="fixed"><ion-fab-button [attr.aria-label]="..." (click)="add()">`.
 */
@Component({
  selector: 'core-fab',
  template: '<ng-content />',
  styleUrl: './fab.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreFabComponent {}
