import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-addon-mod-forum-discussion',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumDiscussionPage {}
