import { ChangeDetectionStrategy, Component } from '@angular/core';

/** Some space between groups of a list or a form. Where there is room to share, it takes what is left. */
@Component({
  selector: 'core-spacer',
  template: '',
  styles: `
    :host {
      display: block;
      flex: 1 0 var(--space-6);
      min-height: var(--space-6);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSpacerComponent {}
