import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-core-login-credentials',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginCredentialsPage {}
