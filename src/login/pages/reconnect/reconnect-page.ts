import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-core-login-reconnect',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginReconnectPage {}
