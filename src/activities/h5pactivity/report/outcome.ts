/*
 * Shows one of three results as words with an icon: passed, failed or unknown. Only null counts as
 * unknown, and then no icon is drawn, so success has to be tested against null and not just for
 * being truthy. The host's class has-passed colours the icon when success is true.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

/** Whether somebody has passed. */
@Component({
  selector: 'addon-mod-h5pactivity-outcome',
  template: `
    @if (success() !== null) {
      <ion-icon aria-hidden="true" [name]="success() ? 'fas-circle-check' : 'far-circle'" />
    }
    <span [class.sr-only]="iconOnly()">{{ text() | translate }}</span>
  `,
  styles: `
    :host(.has-passed) ion-icon {
      color: var(--success);
    }
    ion-icon {
      margin-inline-end: var(--space-1);
      vertical-align: -0.125em;
    }
  `,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.has-passed]': 'success()' },
})
export class AddonModH5PActivityOutcomeComponent {
  /** Null when that isn't known. */
  readonly success = input.required<boolean | null>();
  /** Leaves the words to screen readers, where there is no room for them. */
  readonly iconOnly = input(false, { transform: booleanAttribute });

  protected readonly text = computed(() => {
    const success = this.success();
    // Null is tested first, or it would count as a fail. So null gives attempt_success_unknown,
    // true attempt_success_pass and false attempt_success_fail.
    const name = success === null ? 'unknown' : success ? 'pass' : 'fail';

    return `addon.mod_h5pactivity.attempt_success_${name}`;
  });
}
