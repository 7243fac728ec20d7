import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** What the modal closes with. */
export interface CorePasswordModalResult {
  password: string;
  validated?: boolean;
  /** A text or its key, shown in the modal; or an error, with which it closes. */
  error?: unknown;
}

/** Asks for a password, and checks it if its opener wants that. */
@Component({
  selector: 'core-password-modal',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CorePasswordModalComponent {
  @Input() title = 'core.login.password';
  @Input() placeholder = 'core.login.password';
  @Input() submit = 'core.submit';
  @Input() validator?: (password: string) => Promise<CorePasswordModalResult>;
}
