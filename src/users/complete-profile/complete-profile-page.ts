import { ChangeDetectionStrategy, Component } from '@angular/core';

import { SITE_TASK_IMPORTS, SiteTaskPage } from '@/login/site-task/site-task-page';

/** Leads people to the page of their site on which they add what it wants to know of them. */
@Component({
  selector: 'page-core-user-complete-profile',
  templateUrl: '../../login/site-task/site-task-page.html',
  styleUrl: '../../login/site-task/site-task-page.scss',
  imports: [SITE_TASK_IMPORTS],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserCompleteProfilePage extends SiteTaskPage {
  readonly texts = {
    title: 'core.user.completeyourprofile',
    notice: 'core.user.completeprofilenotice',
    begin: 'core.user.completeprofile',
    whileUnderWay: 'core.user.completeprofilereconnectinstructions',
    goOn: 'core.continue',
    help: 'core.user.completeprofilehelp',
    supportSubject: 'core.user.completeprofilesupportsubject',
  };

  protected readonly sitePage = '/user/edit.php';
}
