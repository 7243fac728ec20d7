import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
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

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { type CorePackage, PackagesBlocked } from '@/services/packages/package-host';
import { CoreSites } from '@/services/sites/sites';
import { CoreOpenHere } from '@/services/sync/open-here';
import { CoreSync } from '@/services/sync/sync';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavigationBarComponent } from '@/ui/navigation-bar/navigation-bar';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePackageFrameComponent } from '@/ui/package-frame/package-frame';
import type { ScormMode } from '../run-time/data-model';
import type { ScormNews } from '../run-time/run';
import { AddonModScormHelper, type AddonModScormTocEntry } from '../scorm-helper';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScorm } from '../scorm-service';
import { AddonModScormSync } from '../scorm-sync';
import { PlayedAttempt } from './played-attempt';

/** How long parts may go on saving until the contents are read again, in milliseconds. */
const SETTLE = 300;

/** Plays a package, part after part. */
@Component({
  selector: 'page-addon-mod-scorm-player',
  templateUrl: './player-page.html',
  styleUrl: './player-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CoreNoticeComponent,
    CorePackageFrameComponent,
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
export class AddonModScormPlayerPage implements OnDestroy, OnInit {
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly organizationId = CoreNavigator.getRouteParam<string>('organizationId');
  protected readonly attempt = new PlayedAttempt(this.siteId, {
    cmId: this.cmId,
    courseId: this.courseId,
    mode: CoreNavigator.getRouteParam<ScormMode>('mode'),
    attemptKey: CoreNavigator.getRouteParam<string>('attempt'),
    organizationId: this.organizationId,
    scoId: CoreNavigator.getRouteNumberParam('scoId'),
  });

  /** Whether there is something for which the frame can wait. */
  protected readonly canStart = signal(false);
  /** What is shown; nothing while it is being prepared. */
  protected readonly package = signal<CorePackage | undefined>(undefined);
  protected readonly title = computed(
    () => this.attempt.current()?.title || (this.package() && this.attempt.scorm.name) || '',
  );
  protected readonly navigationItems = computed(() =>
    this.attempt
      .toc()
      .filter(({ isvisible, launch }) => isvisible && launch)
      .map((entry) => ({
        item: entry,
        title: entry.title,
        current: entry.id === this.attempt.current()?.id,
        enabled: AddonModScormHelper.canOpen(entry),
      })),
  );

  /** The size that packages want which are made for a window of their own. */
  protected get size(): { width?: number; height?: number } {
    const { popup, width, height } = this.attempt.scorm;

    return popup && width > 100 ? { width, ...(height > 100 && { height }) } : {};
  }

  private readonly frame = viewChild(CorePackageFrameComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  /** Else a part would go on from where it was, and take back what was done since. */
  private readonly openHere = new CoreOpenHere(this.siteId, () => this.start());
  private lock?: number;
  /** Parts often save several times in a row. */
  private readonly refreshTocSoon = CoreUtils.debounce(() => {
    if (!this.destroyRef.destroyed) {
      void CoreUtils.ignoreErrors(this.attempt.refreshToc());
    }
  }, SETTLE);

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        if (this.package() && modName === 'scorm' && instance === this.lock) {
          this.refreshTocSoon();
        }
      },
      this.siteId,
    );
  }

  /** Links lead here past the activity's own screen, which says what isn't on this device. */
  async ngOnInit(): Promise<void> {
    try {
      await this.attempt.requireFiles();
      this.canStart.set(true);
    } catch (error) {
      await this.giveUp(error);
    }
  }

  async canLeave(): Promise<boolean> {
    // Parts save when they end.
    await this.frame()?.close();

    return true;
  }

  ngOnDestroy(): void {
    if (this.lock) {
      const [component, id] = [ADDON_MOD_SCORM_COMPONENT, this.lock];
      CoreSync.unblockOperation(component, id, 'player', this.siteId);
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'scorm' }, this.siteId);
      void AddonModScormSync.finish(id, this.siteId);
    }
  }

  /** Everything that was saved before is here by now. */
  protected async start(): Promise<void> {
    try {
      await this.attempt.read();
      if (this.destroyRef.destroyed) {
        return;
      }
      const { scorm } = this.attempt;
      this.lock = scorm.id;
      CoreSync.blockOperation(ADDON_MOD_SCORM_COMPONENT, scorm.id, 'player', this.siteId);
      await AddonModScorm.downloadFiles(scorm, this.siteId).catch(() => {
        // What is here serves as well.
      });
      const shown = await this.attempt.begin();
      if (!shown) {
        throw new CoreError(Translate.instant('addon.mod_scorm.errornovalidsco'));
      }
      // Whoever has gone elsewhere meanwhile begins no attempt.
      await CoreNavigator.untilInSight(this.element);
      await this.attempt.noteStart();
      await this.openHere.note(`scorm ${scorm.id}`);
      this.package.set({ ...shown, isNewer: !!this.package() });
      this.onShown(this.attempt.current()!);
    } catch (error) {
      await this.giveUp(error);
    }
  }

  /** On the site it still works. */
  protected async refuse(reason: unknown): Promise<void> {
    await CoreNavigator.untilInSight(this.element);
    const message =
      reason instanceof PackagesBlocked
        ? reason.message
        : Translate.instant('addon.mod_scorm.onlyonsite');
    try {
      const openText = Translate.instant('core.openinbrowser');
      await CoreDomUtils.showConfirm(message, undefined, openText);
      const site = await CoreSites.getSite(this.siteId);
      await site.openInBrowserWithAutoLogin(
        site.createSiteUrl('/mod/scorm/view.php', { id: this.cmId }),
      );
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
    await CoreNavigator.back();
  }

  /** What parts have saved is stored already, and may open others. */
  protected async receive(news: unknown): Promise<void> {
    const direction = news as ScormNews;
    if (direction === 'saved') {
      this.refreshTocSoon();
    } else if (direction === 'next' || direction === 'previous') {
      await CoreUtils.ignoreErrors(this.attempt.refreshToc());
      this.show(this.attempt.findBeside(direction));
    }
  }

  protected show(entry: AddonModScormTocEntry | undefined): void {
    if (entry) {
      this.frame()?.tell(this.attempt.open(entry));
      this.onShown(entry);
    }
  }

  protected async openToc(): Promise<void> {
    const { AddonModScormTocComponent } = await import('../contents/toc');
    const { scorm, mode, continued } = this.attempt;
    const entry = await CoreModals.openSideModal<AddonModScormTocEntry>({
      component: AddonModScormTocComponent,
      componentProps: {
        toc: this.attempt.toc(),
        attemptToContinue: continued,
        selected: this.attempt.current()?.id,
        canViewScores: scorm.canviewscores,
        mode,
      },
    });
    this.show(entry);
  }

  private onShown(entry: AddonModScormTocEntry): void {
    void this.attempt.completeAsset(entry).catch((error) => CoreDomUtils.showErrorModal(error));
    void this.log(entry.id);
  }

  private async log(scoid: number): Promise<void> {
    const { id, name, popup } = this.attempt.scorm;
    await CoreUtils.ignoreErrors(AddonModScorm.logLaunchSco(id, scoid, this.courseId));
    const address = '/mod/scorm/player.php';
    const params = {
      a: id,
      currentorg: this.organizationId,
      scoid,
      display: 'popup',
      mode: this.attempt.mode,
    };
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_scorm_get_scorm_user_data',
      name,
      data: { id, scoid, organization: this.organizationId, category: 'scorm' },
      url: popup ? CoreUrl.addParamsToUrl(address, params) : address,
    });
  }

  /** There is nothing to play: says why, and goes back. */
  private async giveUp(error: unknown): Promise<void> {
    await CoreNavigator.untilInSight(this.element);
    await CoreDomUtils.showErrorModalDefault(error, 'addon.mod_scorm.errorgetscorm', true);
    await CoreNavigator.back();
  }
}
