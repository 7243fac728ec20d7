import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-core-login-site',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitePage {}
