import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFileHelper } from '@/services/files/file-helper';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import type { CorePackage } from '@/services/packages/package-host';
import { CorePackages } from '@/services/packages/packages';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { OpenFileAction } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreIframeComponent } from '@/ui/iframe/iframe';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePackageFrameComponent } from '@/ui/package-frame/package-frame';
import { AddonModResourceHelper, readOptions } from './resource-helper';
import { AddonModResource } from './resource-service';

/** A file: shown on the page, in a frame, or with what there is to know about it and the way to open it. */
@Component({
  selector: 'addon-mod-resource-index',
  templateUrl: './resource-index.html',
  styleUrl: './resource-index.scss',
  imports: [
    CoreCourseActivityComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreIframeComponent,
    CoreNoticeComponent,
    CorePackageFrameComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModResourceIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModResource;

  /** "site": a web page that can't be read here, only on the site. */
  mode?: 'iframe' | 'embedded' | 'external' | 'site';
  /** The address of the frame. */
  src = '';
  /** Markup that shows the file. */
  contentText = '';
  /** The same with the files that belong to it, where they can have an origin of their own. */
  package?: CorePackage;
  warning = '';
  /** Size, type and date, in one line. */
  afterLink = '';

  protected details: { label: string; value: string }[] = [];
  protected isStreamedFile = false;
  protected readonly OpenFileAction = OpenFileAction;

  private intro = '';
  private isExternalFile = false;

  override get description(): string {
    return this.intro;
  }

  /** Files that open in the browser go to no other app, as long as there is a connection. */
  protected get canOpenWith(): boolean {
    const [file] = this.module().contents!;

    return (
      CorePlatform.isIOS() && (!CoreFileHelper.shouldOpenInBrowser(file) || !CoreNetwork.isOnline())
    );
  }

  protected get isOutdated(): boolean {
    return this.currentStatus === DownloadStatus.OUTDATED;
  }

  protected async fetchContent(refresh = false): Promise<void> {
    const module = this.module();
    const courseId = this.courseId();
    const [{ contents, contentsinfo }, record] = await Promise.all([
      CoreCourse.getModule(module.id, courseId),
      AddonModResource.getResourceData(courseId, module.id),
    ]);
    if (!contents?.length) {
      throw new CoreError(Translate.instant('core.filenotfound'));
    }
    // Both, or the dates contradict each other once the file has changed.
    Object.assign(module, { contents, contentsinfo });
    const afterLink = await AddonModResourceHelper.getAfterLinkDetails(module, courseId);
    const { printintro = true } = readOptions(record.displayoptions);
    this.dataRetrieved.emit(record);
    await this.setStatusListener();

    this.afterLink = afterLink;
    this.warning = '';
    if (AddonModResourceHelper.isDisplayedInIframe(module)) {
      this.intro = '';
      await this.showInFrame(refresh);
      return;
    }
    const isEmbedded =
      record.display !== undefined &&
      AddonModResourceHelper.isDisplayedEmbedded(module, record.display);
    this.contentText = isEmbedded ? await AddonModResourceHelper.getEmbeddedHtml(module) : '';
    this.mode = this.contentText ? 'embedded' : 'external';
    this.intro = this.mode === 'external' || Number(printintro) ? record.intro : '';
    this.describe();
  }

  /** Whoever reads in the frame would lose their place. */
  protected override async catchUp(): Promise<void> {
    if (this.mode !== 'iframe') {
      await super.catchUp();
    }
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_resource_view_resource');
    await AddonModResource.logView(this.module().instance, this.courseId());
  }

  /** Opens the file, or its page on the site when it can't be kept here. */
  protected async open(iOSOpenFileAction: OpenFileAction): Promise<void> {
    const module = this.module();
    const courseId = this.courseId();
    try {
      const isDownloadable = await CoreLoadings.showErrand(
        async () =>
          (await CoreCourseModulePrefetchDelegate.isModuleDownloadable(module, courseId)) &&
          AddonModResourceHelper.isMainFileDownloadable(module),
      );
      if (!isDownloadable) {
        return await this.openOnSite();
      }
      if (this.isOutdated && !CoreNetwork.isOnline() && !this.isExternalFile) {
        const alert = await CoreDomUtils.showAlert(
          undefined,
          Translate.instant('addon.mod_resource.resourcestatusoutdatedconfirm'),
        );
        await alert.onDidDismiss();
      }
      await AddonModResourceHelper.openModuleFile(module, courseId, { iOSOpenFileAction });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  protected async openOnSite(): Promise<void> {
    try {
      const site = CoreSites.getRequiredCurrentSite();
      await site.openInBrowserWithAutoLogin(this.module().url ?? '');
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** Shows a web page from this device, as far as it is here. */
  private async showInFrame(refresh: boolean): Promise<void> {
    const { error } = await this.downloadResourceIfNeeded(refresh);
    try {
      const module = this.module();
      const src = await AddonModResourceHelper.getIframeSrc(module);
      if (CorePackages.isAvailable()) {
        this.package = {
          files: await CorePackages.readFiles(CoreSites.getCurrentSiteId(), module.url ?? ''),
          start: AddonModResourceHelper.getMainAddress(module),
        };
      }
      if (src === this.src) {
        // The frame loads anew only when its address changes.
        this.src = '';
        await new Promise((resolve) => setTimeout(resolve));
      }
      this.src = src;
      this.mode = 'iframe';
    } catch (reason) {
      if (!CoreNetwork.isOnline()) {
        throw reason;
      }
      this.mode = 'site';
      return;
    }
    if (await this.lacksFiles()) {
      this.warning = this.getErrorDownloadingSomeFilesMessage(error);
    }
  }

  private async lacksFiles(): Promise<boolean> {
    const siteId = CoreSites.getCurrentSiteId();
    const states = await Promise.all(
      this.module().contents!.map(({ fileurl }) => CoreFilepool.getFileStateByUrl(siteId, fileurl)),
    );

    return states.includes(DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED);
  }

  /** What people want to know before they open the file. */
  private describe(): void {
    const { contents, contentsinfo } = this.module();
    const [file] = contents!;
    const mimetype = contentsinfo?.mimetypes[0] || file.mimetype;
    this.isStreamedFile = CoreMimetypeUtils.isStreamedMimetype(mimetype);
    this.isExternalFile = !!file.isexternalfile;

    const type = CoreMimetypeUtils.getMimetypeDescription(mimetype || file);
    const modified = contentsinfo?.lastmodified ?? CoreFileHelper.getFileTimemodified(file);
    const ofSite = [
      { label: 'size', value: CoreText.bytesToSize(contentsinfo?.filessize ?? file.filesize, 1) },
      { label: 'created', value: dateOf(file.timecreated) },
      { label: 'modified', value: modified > (file.timecreated ?? 0) ? dateOf(modified) : '' },
    ];
    this.details = [{ label: 'type', value: type }, ...(this.isExternalFile ? [] : ofSite)].filter(
      ({ value }) => value,
    );
  }
}

function dateOf(seconds = 0): string {
  return seconds > 0 ? CoreTimeUtils.userDate(seconds * 1000) : '';
}
