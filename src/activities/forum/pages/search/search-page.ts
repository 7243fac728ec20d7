import { ChangeDetectionStrategy, Component } from '@angular/core';

@Component({
  selector: 'page-addon-mod-forum-search',
  template: '',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumSearchPage {}
