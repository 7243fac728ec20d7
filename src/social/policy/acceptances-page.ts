import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import { CoreDataPrivacy } from '../privacy/privacy';
import { CorePolicy, CorePolicyStatus } from './policy';
import { makePolicyRows, type PolicyRow } from './policy-rows';
import type { CorePolicySitePolicy } from './policy.contract';
import { viewPolicy } from './view-policy';

/** The site's policies with the person's answers, which can be changed where the site allows it. */
@Component({
  selector: 'page-core-policy-acceptances',
  templateUrl: './acceptances-page.html',
  styleUrl: './acceptances-page.scss',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonButton,
    IonContent,
    IonIcon,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePolicyAcceptancesPage {
  protected readonly content = pageContent({
    read: async (options) => {
      const versions = await CorePolicy.getUserAcceptances(options);
      this.changed.set({});

      return versions;
    },
    expire: (siteId) => CorePolicy.invalidateAcceptances(siteId),
    seen: async () => this.logView(),
    failureText: 'core.policy.errorgetpolicies',
  });
  /** What was answered here since the list was read. */
  private readonly changed = signal<Record<number, Partial<CorePolicySitePolicy>>>({});
  protected readonly policies = computed(() => {
    const versions = (this.content.value() ?? []).map((version) => ({
      ...version,
      ...this.changed()[version.versionid],
    }));

    return makePolicyRows(versions, this.ownId);
  });
  protected readonly hasOnBehalf = computed(() =>
    this.policies().some((row) => [row, ...row.previousVersions].some(({ onBehalf }) => onBehalf)),
  );
  /** The versions whose details show. */
  protected readonly expanded = signal<ReadonlySet<number>>(new Set());
  protected readonly canContactDPO = signal(false);
  protected readonly isTablet = toSignal(
    CoreScreen.layoutObservable.pipe(map(() => CoreScreen.isTablet)),
    { initialValue: CoreScreen.isTablet },
  );

  protected readonly status = CorePolicyStatus;
  protected readonly viewFullPolicy = viewPolicy;
  private readonly ownId = CoreSites.getCurrentSiteUserId();

  constructor() {
    void CoreUtils.ignoreErrors(this.findContact());
  }

  protected toggle({ versionid }: PolicyRow): void {
    const expanded = new Set(this.expanded());
    if (!expanded.delete(versionid)) {
      expanded.add(versionid);
    }
    this.expanded.set(expanded);
  }

  protected async setAcceptance(row: PolicyRow, accept: boolean): Promise<void> {
    const loading = await CoreLoadings.show('core.sending', true);
    try {
      const status = Number(accept);
      await CorePolicy.setUserAcceptances({ [row.versionid]: status });
      const version = await this.readVersion(row.versionid).catch(() => ({
        acceptance: {
          status,
          lang: row.acceptance?.lang ?? 'en',
          timemodified: Math.floor(Date.now() / 1000),
          usermodified: this.ownId,
        },
      }));
      this.changed.update((changed) => ({ ...changed, [row.versionid]: version }));
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.policy.errorsetstatus', true);
    } finally {
      await loading.dismiss();
    }
  }

  protected openContactDPO(): void {
    void CoreNavigator.navigateToSitePath('dataprivacy');
  }

  private async readVersion(versionid: number): Promise<CorePolicySitePolicy> {
    const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
    const versions = await CorePolicy.getUserAcceptances({ readingStrategy });
    const version = versions.find((one) => one.versionid === versionid);

    return version ?? Promise.reject(new Error('The version is gone'));
  }

  private async findContact(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const isOff = !site || site.isFeatureDisabled('CoreUserDelegate_CoreDataPrivacy');
    this.canContactDPO.set(!isOff && (await CoreDataPrivacy.isEnabled()));
  }

  private logView(): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'tool_policy_get_user_acceptances',
      name: Translate.instant('core.policy.policiesagreements'),
      data: { userid: this.ownId },
      url: `/admin/tool/policy/user.php?userid=${this.ownId}`,
    });
  }
}
