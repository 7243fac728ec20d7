import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'addon-mod-forum-index',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumIndexComponent {}
