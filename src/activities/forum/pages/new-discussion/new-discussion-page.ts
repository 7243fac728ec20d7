import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-addon-mod-forum-new-discussion',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumNewDiscussionPage {}
