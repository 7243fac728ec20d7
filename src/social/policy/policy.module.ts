import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreLoginHelper } from '@/login/login-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { provideLink } from '@/services/delegates/link';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreEvents } from '@/services/events/events';
import { providePages } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CoreSites } from '@/services/sites/sites';

const NEEDS = 'tool_policy_get_user_acceptances';

@NgModule({
  imports: [
    // Whoever has to agree first sees nothing of the main menu.
    CoreAppRootRoutesModule.forChild([
      {
        path: 'policy/sitepolicy',
        loadComponent: () => import('./site-policy-page').then((m) => m.CorePolicySitePolicyPage),
      },
    ]),
  ],
  providers: [
    providePages({
      'policy/acceptances': () =>
        import('./acceptances-page').then((m) => m.CorePolicyAcceptancesPage),
    }),
    provideUserEntry({
      name: 'CorePolicy',
      icon: 'fas-file-shield',
      title: 'core.policy.policiesagreements',
      priority: 50,
      contexts: [CoreUserDelegateContext.USER_MENU],
      isOwnOnly: true,
      needs: NEEDS,
      open: () => CoreNavigator.navigateToSitePath('policy/acceptances'),
    }),
    provideLink({
      name: 'CorePolicyAcceptancesLinkHandler',
      pattern: /\/admin\/tool\/policy\/user\.php/,
      feature: 'CoreUserDelegate_CorePolicy',
      needs: NEEDS,
      isEnabled: async ({ id, siteId }) =>
        !id('userid') || id('userid') === (await CoreSites.getSite(siteId)).getUserId(),
      open: ({ show }) => show('policy/acceptances'),
    }),
    provideAppInitializer(() => {
      CoreLoginHelper.registerSitePolicies(async () => (await import('./policy')).CorePolicy);
      CoreEvents.on(CoreEvents.SITE_POLICY_NOT_AGREED, ({ siteId }) => {
        CoreLoginHelper.sitePolicyNotAgreed(siteId).catch((error) =>
          CoreDomUtils.showErrorModal(error),
        );
      });
    }),
  ],
})
export class CorePolicyModule {}
