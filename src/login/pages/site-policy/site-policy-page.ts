import { ChangeDetectionStrategy, Component } from '@angular/core';

import { SITE_TASK_IMPORTS, SiteTaskPage } from '../../site-task/site-task-page';

/** Leads people to the page of their site on which they agree to its rules. */
@Component({
  selector: 'page-core-login-site-policy',
  templateUrl: '../../site-task/site-task-page.html',
  styleUrl: '../../site-task/site-task-page.scss',
  imports: [SITE_TASK_IMPORTS],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitePolicyPage extends SiteTaskPage {
  readonly texts = {
    title: 'core.policy.policyagreement',
    notice: 'core.login.policynotagreed',
    begin: 'core.policy.policyagreementclick',
    whileUnderWay: 'core.policy.agreeonsite',
    goOn: 'core.continue',
    help: 'core.policy.help',
    supportSubject: 'core.policy.supportsubject',
  };

  protected readonly sitePage = '/user/policy.php';
}
