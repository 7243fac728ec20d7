import { ChangeDetectionStrategy, Component, ElementRef, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { AddonModScormAttemptListComponent } from './attempts/attempt-list';
import { AddonModScormContentsListComponent } from './contents/contents-list';
import {
  type AddonModScormAttempt,
  AddonModScormHelper,
  type AddonModScormTocEntry,
} from './scorm-helper';
import {
  ADDON_MOD_SCORM_PAGE_NAME,
  AddonModScorm,
  type AddonModScormRecord,
} from './scorm-service';
import { AddonModScormSync } from './scorm-sync';
import type { AddonModScormSiteUserData } from './scorm.contract';

/** How many milliseconds people wait for the site before a package opens by itself. */
const SITE_LIMIT = 3000;

/** A package: what the person has done in it so far, its contents, and the way into it. */
@Component({
  selector: 'addon-mod-scorm-index',
  templateUrl: './scorm-index.html',
  styleUrl: './scorm-index.scss',
  imports: [
    AddonModScormAttemptListComponent,
    AddonModScormContentsListComponent,
    CoreCourseActivityComponent,
    CoreLinkDirective,
    CoreNoticeComponent,
    CoreProgressBarComponent,
    FormsModule,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModScormIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModScormSync;

  scorm?: AddonModScormRecord;
  attempts: AddonModScormAttempt[] = [];
  toc: AddonModScormTocEntry[] = [];
  /** The organisation whose contents show. */
  organizationId?: string;
  /** How many attempts may still be begun or gone on with; nothing when there is no limit. */
  attemptsLeft?: number;
  /** Whether something is left to do in the last attempt. */
  incomplete = false;
  startNewAttempt = false;
  filesStatus?: DownloadStatus;
  downloading = false;
  /** Of the download; nothing while that isn't known. */
  percentage?: number;
  /** Whether people get straight to the content: only when they come, not when they come back. */
  skip = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private userData: AddonModScormSiteUserData[] = [];
  private hasSkipped = false;
  /** The failed attempt after which a new one was suggested. Whoever has refused that isn't asked again. */
  private suggestedAfter?: string;

  /** Whether the package first has to be downloaded, and can't be. */
  get needsConnection(): boolean {
    return this.filesStatus === DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED && !this.isOnline;
  }

  /** What to know about the download. */
  get statusMessage(): string {
    const $a = CoreText.bytesToSize(this.scorm!.packagesize, 1);

    return this.needsConnection
      ? Translate.instant('addon.mod_scorm.needsconnection')
      : this.filesStatus === DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED
        ? Translate.instant('addon.mod_scorm.notdownloaded', { $a })
        : this.filesStatus === DownloadStatus.OUTDATED && this.isOnline
          ? Translate.instant('addon.mod_scorm.outdated', { $a })
          : '';
  }

  /** Before a package opens by itself there is nothing to show, but for its download. */
  override get showLoading(): boolean {
    return super.showLoading || (this.skip && !this.downloading);
  }

  get isSupported(): boolean {
    return !!this.scorm && AddonModScorm.isSupported(this.scorm);
  }

  get hasUnsent(): boolean {
    return this.attempts.some(({ isUnsent }) => isUnsent);
  }

  get hasContents(): boolean {
    const { displaycoursestructure, organizations } = this.scorm!;

    return organizations.length > (displaycoursestructure ? 0 : 1);
  }

  /** Whether people may leave the last attempt as it is, and begin another one. */
  get canStartNewAttempt(): boolean {
    const { attempts, incomplete, attemptsLeft } = this;

    return !this.scorm!.forcenewattempt && !!attempts.length && !incomplete && attemptsLeft !== 0;
  }

  /** Whether people can open anything. */
  get canEnter(): boolean {
    const { warningMessage, lastattemptlock } = this.scorm!;

    return this.isSupported && !warningMessage && !(lastattemptlock && this.attemptsLeft === 0);
  }

  override ionViewWillLeave(): void {
    this.hasSkipped = true;
  }

  /** Enters the package: where somebody has stopped, or at a part that they have chosen. */
  async open(isPreview = false, scoId?: number): Promise<void> {
    if (this.downloading) {
      return;
    }
    const { attempts, incomplete, startNewAttempt: newAttempt, organizationId } = this;
    const wanted = { mode: isPreview ? ('browse' as const) : undefined, newAttempt };
    try {
      await this.downloadFiles();
      // Whoever has gone elsewhere meanwhile isn't fetched back.
      if (!(await CoreNavigator.isInSight(this.element))) {
        return;
      }
      const { mode, attempt } = AddonModScormHelper.determineAttemptAndMode(
        this.scorm!,
        attempts,
        incomplete,
        wanted,
      );
      // The address names the attempt, so that a page that is loaded anew begins no other one.
      const params = { mode, attempt: attempt?.key ?? crypto.randomUUID(), organizationId, scoId };
      this.startNewAttempt = false;
      this.suggestedAfter = undefined;
      await CoreNavigator.navigateToSitePath(`${this.path}/player`, { params });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** What the chosen organisation holds, and what is left to do there. */
  protected showContents(): void {
    const scorm = this.scorm!;
    this.toc = AddonModScormHelper.getToc(scorm, this.userData, this.organizationId);
    this.incomplete = !!this.attempts.length && AddonModScormHelper.isAttemptIncomplete(this.toc);
    this.attemptsLeft = AddonModScormHelper.countAttemptsLeft(
      scorm,
      this.attempts,
      this.incomplete,
    );
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<void> {
    const { siteId, componentId } = this;
    const options = { siteId, readingStrategy };
    const { scorm, attempts } = await AddonModScormHelper.getPackage(componentId, options);
    this.attempts = attempts;
    this.scorm = scorm;
    this.organizationId ??= scorm.organizations[0]?.identifier;
    const last = attempts.at(-1)?.key;
    this.userData = await AddonModScormHelper.getUserData(scorm, last, options);
    this.showContents();
    this.filesStatus = await AddonModScorm.getFilesStatus(scorm, siteId);
    this.skip = scorm.skipview && !this.hasSkipped && this.canEnter && !this.needsConnection;
    this.suggestNewAttempt();
    this.dataRetrieved.emit(scorm);
  }

  protected override async afterLoad(): Promise<void> {
    if (this.skip) {
      // Another device may have been there.
      await CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(this.loadAgain(), SITE_LIMIT));
      // Whoever has gone elsewhere meanwhile isn't fetched back.
      if (this.skip && !this.hasSkipped) {
        this.hasSkipped = true;
        await this.open();
      }
      this.skip = false;
    }
    await super.afterLoad();
  }

  private get path(): string {
    return `${ADDON_MOD_SCORM_PAGE_NAME}/${this.courseId()}/${this.componentId}`;
  }

  /**
   * Whoever has failed and opens the package again wants another try, not to look at the last one: there, all would be for
   * nothing. But a package that opens by itself would use up an attempt at each look.
   */
  private suggestNewAttempt(): void {
    const last = this.attempts.at(-1)?.key;
    const hasFailed = this.toc.some(({ status }) => status === 'failed');
    if (hasFailed && this.canStartNewAttempt && !this.skip && this.suggestedAfter !== last) {
      this.startNewAttempt = true;
      this.suggestedAfter = last;
    }
  }

  /** Has the package on this device. Fails when somebody doesn't want to load it. */
  private async downloadFiles(): Promise<void> {
    const scorm = this.scorm!;
    const status = await AddonModScorm.getFilesStatus(scorm, this.siteId);
    if (status === DownloadStatus.DOWNLOADED) {
      return;
    }
    if (!CoreNetwork.isOnline()) {
      if (status === DownloadStatus.OUTDATED) {
        return;
      }
      throw new CoreError(Translate.instant('addon.mod_scorm.needsconnection'));
    }
    await CoreDomUtils.confirmDownloadSize({ size: scorm.packagesize, total: true });
    this.downloading = true;
    try {
      await AddonModScorm.downloadFiles(scorm, this.siteId, ({ loaded, total }) => {
        this.percentage = total ? (100 * loaded) / total : undefined;
      });
      this.filesStatus = DownloadStatus.DOWNLOADED;
      // What else it takes to work offline is small.
      void this.downloadResourceIfNeeded();
    } finally {
      this.downloading = false;
      this.percentage = undefined;
    }
  }
}
