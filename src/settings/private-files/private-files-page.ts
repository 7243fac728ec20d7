/*
 * Shows one folder of private or site files and lets people open, upload, select and delete. The
 * path is fixed for the life of the page, as subfolders open by navigation, while the root can be
 * switched. Reading goes through pageContent, which calls read and keeps the result together with
 * its root. The computed values take the root from that result, not from the chosen one, so that
 * actions fit the files on screen during a switch. Rights are signals that are read again when the
 * site is updated.
 */
import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLongPressDirective } from '@/ui/directives/long-press';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { deleteCopy, deleteFiles } from './deletion';
import type { AddonPrivateFilesFileAction } from './file-actions';
import { AddonPrivateFilesFileComponent } from './private-file';
import {
  AddonPrivateFiles,
  AddonPrivateFilesProvider,
  readFolder,
  writeFolder,
} from './private-files';
import type {
  AddonPrivateFilesEntry,
  AddonPrivateFilesQuotaInfo,
  AddonPrivateFilesRoot,
} from './private-files.contract';
import { AddonPrivateFilesHelper } from './private-files-helper';
import { describeUsage, readUsage } from './quota';
import { FileSelection } from './selection';

/** What is shown, with the root that it belongs to: another one may be chosen meanwhile. */
interface ShownFiles {
  root: AddonPrivateFilesRoot;
  files: AddonPrivateFilesEntry[];
  /**
   * Present only for the top of the private files, and only when uploading is allowed.
   */
  info?: AddonPrivateFilesQuotaInfo;
}

/** A folder of somebody's own files, or of those that the site has for everybody. */
@Component({
  selector: 'page-addon-privatefiles-index',
  templateUrl: './private-files-page.html',
  styleUrl: './private-files-page.scss',
  imports: [
    AddonPrivateFilesFileComponent,
    CoreBackButton,
    CoreComboboxComponent,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreLongPressDirective,
    CorePageContentComponent,
    CoreRefreshComponent,
    IonButton,
    IonButtons,
    IonCheckbox,
    IonContent,
    IonFabButton,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonPrivateFilesIndexPage {
  /** Nothing at the top. */
  protected readonly path = readFolder(CoreNavigator.getRouteParam('folder'));
  protected readonly rights = signal(readRights());
  /**
   * Kept apart from rights because the answer comes asynchronously. Until it arrives, nothing can
   * be deleted.
   */
  private readonly mayDeleteOwn = signal(false);
  /**
   * The root in the route wins. Without one, private files are preferred where they may be viewed.
   * This reads rights, so it has to be initialised after it.
   */
  protected readonly root = signal<AddonPrivateFilesRoot>(
    CoreNavigator.getRouteParam<AddonPrivateFilesRoot>('root') ??
      (this.rights().showPrivateFiles ? 'my' : 'site'),
  );
  protected readonly content = pageContent<ShownFiles>({
    read: (options) => this.read(options),
    // With allSettled, a failure to invalidate one of the two doesn't keep the other from being
    // done or reject the whole.
    expire: (siteId) =>
      Promise.allSettled([
        AddonPrivateFiles.invalidateDirectory(this.root(), this.path, siteId),
        AddonPrivateFiles.invalidatePrivateFilesInfoForUser(siteId),
      ]),
    seen: async () => this.logView(),
    failureText: 'addon.privatefiles.couldnotloadfiles',
  });
  /**
   * Gets a function, not the list, so that it works with the files shown at the moment, and with
   * none before the first load.
   */
  protected readonly selection = new FileSelection(() => this.content.value()?.files ?? []);

  protected readonly title = computed(() => {
    // The name of the folder, else the last part of its path.
    const { filename, filepath = '' } = this.path ?? {};
    // Empty parts are skipped, so a slash at the end does no harm: '/Notes/Summer/' gives
    // 'Summer'.
    const name = filename || filepath.split('/').findLast(Boolean);

    return (
      name ||
      Translate.instant(
        this.root() === 'site' ? 'addon.privatefiles.sitefiles' : 'addon.privatefiles.files',
      )
    );
  });
  /**
   * Follows the root of the files that are shown. Before anything has loaded it is the component
   * of the site files.
   */
  protected readonly component = computed(() =>
    this.content.value()?.root === 'my'
      ? AddonPrivateFilesProvider.PRIVATE_FILES_COMPONENT
      : AddonPrivateFilesProvider.SITE_FILES_COMPONENT,
  );
  /**
   * Needs both the right and private files on screen. The select method relies on it too, so site
   * files can't be selected.
   */
  protected readonly canDelete = computed(
    () => this.mayDeleteOwn() && this.content.value()?.root === 'my',
  );
  /**
   * Uploading is offered only at the top of the private files, and not while files are being
   * selected.
   */
  protected readonly canUpload = computed(
    () =>
      this.rights().showUpload &&
      !this.path &&
      this.content.value()?.root === 'my' &&
      !this.selection.files(),
  );
  protected readonly usage = computed(() => describeUsage(this.content.value()?.info));

  constructor() {
    // The first call supplies the right to delete, which isn't known when the fields are
    // initialised. The listener repeats it when this site changes.
    void this.updateRights();
    listen(CoreEvents.SITE_UPDATED, () => this.updateRights(), this.content.siteId);
  }

  protected async rootChanged(root: unknown): Promise<void> {
    if (root !== this.root()) {
      // The selection belongs to the files of the former root, so it ends before the new ones are
      // loaded.
      this.selection.end();
      this.root.set(root as AddonPrivateFilesRoot);
      await this.content.load();
      // If a further load is still running, the root is left to it. Otherwise the chosen root is
      // matched to the files that are really shown.
      if (!this.content.isLoading()) {
        // When the others can't be read, those from before stay.
        this.root.update((chosen) => this.content.value()?.root ?? chosen);
      }
    }
  }

  protected async openFolder(folder: AddonPrivateFilesEntry): Promise<void> {
    // A folder with a component is passed on without its name. The title falls back to the last
    // part of the path when the name is empty.
    const filename = folder.component ? '' : folder.filename;
    // The folder travels as a single segment of the route, so slashes inside it must be encoded.
    // encodeURIComponent leaves parentheses alone, which is why they are replaced separately:
    // 'Notes (1)' becomes 'Notes%20%281%29'.
    const name = encodeURIComponent(writeFolder({ ...folder, filename }))
      // As in "Notes (1)": they mean something in an address.
      .replaceAll('(', '%28')
      .replaceAll(')', '%29');
    await CoreNavigator.navigateToSitePath(`private/${this.root()}/${name}`);
  }

  protected async uploadFile(): Promise<void> {
    // Checked before the file picker opens, so nobody chooses files that can't be sent.
    if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);
      return;
    }
    try {
      // The usage that was read with the list decides how much room is left. Refreshing afterwards
      // brings in the new files and the new usage.
      await AddonPrivateFilesHelper.uploadPrivateFile(this.content.value()?.info);
      await this.content.refresh();
    } catch (error) {
      const message = 'core.fileuploader.errorwhileuploading';
      await CoreDomUtils.showErrorModalDefault(error, message, true);
    }
  }

  protected select(...files: AddonPrivateFilesEntry[]): void {
    if (this.canDelete()) {
      this.selection.add(...files);
    }
  }

  protected async deleteFiles(files: AddonPrivateFilesEntry[]): Promise<void> {
    // Calls the imported function, not this method. The callback runs once the site has deleted
    // the files, before the copies on the device are cleared.
    await deleteFiles(files, this.content.siteId, () => {
      this.selection.end();
      // Takes the files off the screen without waiting for the refresh. They are compared by
      // identity, so the entries passed in must be the very objects from the shown list.
      this.content.change((shown) => ({
        ...shown,
        files: shown.files.filter((file) => !files.includes(file)),
      }));
      // Nobody waits for this.
      void this.content.refresh();
    });
  }

  protected async openManagementFileMenu(
    item: AddonPrivateFilesFileComponent,
    file: AddonPrivateFilesEntry,
  ): Promise<void> {
    // Taken before the first await, so that the copy is removed for the site the menu was opened
    // on.
    const { siteId } = this.content;
    // Loaded on demand, so the sheet's code isn't needed until somebody opens a menu.
    const { AddonPrivateFilesFileActionsComponent } = await import('./file-actions');
    const { isDownloaded, fileIcon: icon } = item;
    const answer = await CoreModals.openSheet<{ status: AddonPrivateFilesFileAction }>(
      AddonPrivateFilesFileActionsComponent,
      { isDownloaded, filename: file.filename, icon },
    );
    // The answer may be undefined, hence the optional access. In that case, and for 'cancel',
    // nothing happens.
    if (answer?.status === 'deleteOnline') {
      await this.deleteFiles([file]);
    } else if (answer?.status === 'deleteOffline') {
      await deleteCopy(file, siteId);
    } else if (answer?.status === 'download') {
      await item.download();
    }
  }

  private async updateRights(): Promise<void> {
    // The synchronous rights are set at once, and the right to delete follows when its promise
    // resolves.
    this.rights.set(readRights());
    this.mayDeleteOwn.set(await AddonPrivateFiles.canDeletePrivateFiles());
  }

  private async read(options: CorePageReadOptions): Promise<ShownFiles> {
    // Captured before anything is awaited: the chosen root may change during the request, and the
    // result must carry the one it was read for.
    const root = this.root();
    // A folder is read by its path for either root and comes without usage. The cases below are
    // for the top only.
    if (this.path) {
      return { root, files: await AddonPrivateFiles.getFiles(this.path, root, options) };
    }
    if (root === 'site') {
      return { root, files: await AddonPrivateFiles.getSiteFiles(options) };
    }
    // Files and usage are requested together. A rejection of either promise fails the whole read.
    const [files, info] = await Promise.all([
      AddonPrivateFiles.getPrivateFiles(options),
      this.rights().showUpload ? readUsage(options) : undefined,
    ]);

    return { root, files, info };
  }

  private logView(): void {
    // Only the top of the private files is logged, not subfolders or site files.
    if (this.root() === 'my' && !this.path) {
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_files_get_files',
        name: Translate.instant('addon.privatefiles.files'),
        data: { category: 'files' },
        url: '/user/files.php',
      });
    }
  }
}

/**
 * A constant declared below the class isn't available while the module is being evaluated. That is
 * fine here, since it is first called when a page is created.
 */
const readRights = () => ({
  showPrivateFiles: AddonPrivateFiles.canViewPrivateFiles(),
  showSiteFiles: AddonPrivateFiles.canViewSiteFiles(),
  showUpload: AddonPrivateFiles.canUploadFiles(),
});
