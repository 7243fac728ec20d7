import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-addon-mod-forum-index',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumIndexPage {}
