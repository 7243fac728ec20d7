import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-core-login-sites',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitesPage {}
