import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { readRedirect } from '@/login/helper/redirect';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreEvents } from '@/services/events/events';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreDom } from '@/services/util/dom';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreIframeComponent } from '@/ui/iframe/iframe';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePolicyAgreementComponent } from './agreement';
import { CorePolicy, CorePolicyAgreementStyle } from './policy';
import type { CorePolicySitePolicy } from './policy.contract';
import { viewPolicy } from './view-policy';

/** The one answer of sites whose policy is a page at an address. */
const WHOLE_SITE = 0;
/** How long the page takes to scroll, and texts to settle. In milliseconds. */
const MOTION = 400;

/**
 * Lets people answer the policies without which their site answers nothing else. Some sites have one policy at an address,
 * others several: these show one after the other, then together with a question for each.
 */
@Component({
  selector: 'page-core-policy-site-policy',
  templateUrl: './site-policy-page.html',
  styleUrl: './site-policy-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleItemDirective,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreIframeComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CorePolicyAgreementComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePolicySitePolicyPage implements OnInit, OnDestroy {
  protected readonly site = CoreSites.getCurrentSite();
  protected readonly siteName = signal('');
  protected readonly isManageAcceptancesAvailable = signal(false);
  /** Of the policy, where the site has only one. */
  protected readonly sitePoliciesURL = signal('');
  protected readonly showInline = signal(false);
  /** What is still to be answered, where the site has several. */
  protected readonly pendingPolicies = signal<CorePolicySitePolicy[]>([]);
  /** Which of them shows, from 1 on; after the last one comes the form. */
  protected readonly numPolicy = signal(1);
  /** By the ids of the versions: 1 for yes, 0 for no. */
  protected readonly answers = signal<Record<number, number | undefined>>({});
  protected readonly showsMissing = signal(false);
  /** Whether the policy is longer than the screen. */
  protected readonly hasScroll = signal(false);

  protected readonly currentPolicy = computed(
    (): CorePolicySitePolicy | undefined => this.pendingPolicies()[this.numPolicy() - 1],
  );
  protected readonly agreeInOwnPage = computed(
    () => this.pendingPolicies()[0]?.agreementstyle === CorePolicyAgreementStyle.OwnPage,
  );
  protected readonly stepData = computed(() =>
    this.currentPolicy() && !this.agreeInOwnPage()
      ? { numpolicy: this.numPolicy(), totalpolicies: this.pendingPolicies().length }
      : undefined,
  );
  protected readonly isLoaded = computed(
    () => !!this.sitePoliciesURL() || this.pendingPolicies().length > 0,
  );
  /** The site insists on an answer, but asks nothing. */
  protected readonly asksNothing = signal(false);
  protected readonly isAnswered = computed(() => {
    const ids = this.pendingPolicies().map(({ versionid }) => versionid);

    return (ids.length ? ids : [WHOLE_SITE]).every((id) => this.answers()[id] !== undefined);
  });

  protected readonly wholeSite = WHOLE_SITE;
  protected readonly viewFullPolicy = viewPolicy;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild(IonContent);
  private readonly redirect = readRedirect();

  async ngOnInit(): Promise<void> {
    const isWanted = (siteId?: string) => !siteId || siteId === this.site?.id;
    if (!this.site || !isWanted(CoreNavigator.getGivenParam('siteId'))) {
      await this.cancel();
      return;
    }
    if (!isWanted(CoreNavigator.getRouteParam('siteId'))) {
      // Anybody can send such an address.
      await CoreNavigator.navigateToSiteHome();
      return;
    }
    try {
      this.siteName.set((await this.site.getSiteName().catch(() => '')) ?? '');
      this.isManageAcceptancesAvailable.set(
        await CorePolicy.isManageAcceptancesAvailable(this.site.id),
      );
      const hasSeveral =
        this.isManageAcceptancesAvailable() &&
        (await this.site.getConfig('sitepolicyhandler')) === 'tool_policy';
      if (!hasSeveral) {
        await this.fetchSitePoliciesURL();
      } else if (!(await this.fetchNextPoliciesToAccept())) {
        await this.goOnWithoutPolicies();
      }
    } catch (error) {
      await this.giveUp(error);
    }
  }

  ngOnDestroy(): void {
    // Whoever went back without an answer is led here again when the site says no.
    this.site?.forgetConditions();
  }

  protected async nextPolicy(): Promise<void> {
    this.numPolicy.update((number) => number + 1);
    this.hasScroll.set(false);
    this.logView();
    await this.scrollTop();
  }

  protected setAnswer(id: number, answer: number | undefined): void {
    this.answers.update((answers) => ({ ...answers, [id]: answer }));
  }

  protected async submitAcceptances(): Promise<void> {
    if (!this.isAnswered()) {
      this.showsMissing.set(true);
      if (!(await CoreDom.scrollToInputError(this.element))) {
        void CoreDomUtils.showErrorModal('core.policy.mustagreetocontinue', true);
      }
      return;
    }
    const loading = await CoreLoadings.show('core.sending', true);
    try {
      const siteId = this.site!.id;
      if (this.sitePoliciesURL()) {
        await CorePolicy.acceptMandatorySitePolicies(siteId);
        await this.finishAcceptingPolicies();
      } else {
        await CorePolicy.setUserAcceptances(this.answers() as Record<number, number>, siteId);
        await this.goOn();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.policy.erroraccept', true);
    } finally {
      await loading.dismiss();
    }
  }

  protected async signOut(): Promise<void> {
    await CoreSites.logout({ forceLogout: true });
  }

  /** Without an answer there is nothing to do on the site. */
  protected async cancel(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreSites.logout());
    await CoreNavigator.navigate('/login/sites', { reset: true });
  }

  protected async scrollTop(): Promise<void> {
    await this.content()?.scrollToTop(MOTION);
  }

  protected async checkScroll(): Promise<void> {
    await CoreWait.wait(MOTION);
    const body = await this.content()?.getScrollElement();
    this.hasScroll.set(!!body && body.scrollHeight > body.clientHeight + 2);
  }

  private async giveUp(error: unknown): Promise<void> {
    await CoreDomUtils.showErrorModalDefault(error, 'core.policy.errorgetpolicy', true);
    await this.cancel();
  }

  private async fetchSitePoliciesURL(): Promise<void> {
    const url = await CorePolicy.getSitePoliciesURL(this.site!.id);
    const mimetype = await CoreUtils.getMimeTypeFromUrl(url).catch(() => '');
    const extension = mimetype && CoreMimetypeUtils.getExtension(mimetype, url);
    this.showInline.set(['html', 'htm'].includes(extension ?? ''));
    this.sitePoliciesURL.set(url);
    this.logView();
  }

  /** Shows what is left to answer, or leads back into the app. */
  private async goOn(): Promise<void> {
    try {
      if (!(await this.fetchNextPoliciesToAccept())) {
        await this.finishAcceptingPolicies();
      }
    } catch (error) {
      await this.giveUp(error);
    }
  }

  /** Somebody may have agreed elsewhere. When the site sends them here again, going on would never end. */
  private async goOnWithoutPolicies(): Promise<void> {
    if (CorePolicy.noteNothingAsked(this.site!.id)) {
      await this.finishAcceptingPolicies();
    } else {
      this.asksNothing.set(true);
    }
  }

  /** Answers whether there is any. */
  private async fetchNextPoliciesToAccept(): Promise<boolean> {
    const pending = await CorePolicy.getNextPendingPolicies({
      siteId: this.site!.id,
      readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
    });
    if (!pending.length) {
      return false;
    }
    this.answers.set({});
    this.showsMissing.set(false);
    this.numPolicy.set(1);
    this.hasScroll.set(false);
    this.pendingPolicies.set(pending);
    this.logView();
    await this.scrollTop();

    return true;
  }

  protected async finishAcceptingPolicies(): Promise<void> {
    const site = this.site!;
    await CoreUtils.ignoreErrors(site.invalidateWsCache());
    CoreEvents.trigger(CoreEvents.SITE_POLICY_AGREED, {}, site.id);
    await CoreNavigator.navigateToSiteHome({ params: this.redirect });
  }

  private logView(): void {
    const policy = this.currentPolicy();
    const text = this.sitePoliciesURL() ? 'policyagreement' : 'consentpagetitle';
    const data = policy
      ? { versionid: policy.versionid, ...this.stepData() }
      : this.sitePoliciesURL()
        ? { category: 'policy' }
        : {};
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: this.sitePoliciesURL()
        ? 'auth_email_get_signup_settings'
        : 'tool_policy_get_user_acceptances',
      name: policy?.name ?? Translate.instant(`core.policy.${text}`),
      data,
      url: policy
        ? CoreUrl.addParamsToUrl('/admin/tool/policy/view.php', data)
        : this.sitePoliciesURL()
          ? '/user/policy.php'
          : '/admin/tool/policy/index.php',
    });
  }
}
