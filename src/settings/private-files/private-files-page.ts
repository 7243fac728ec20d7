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
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreFilepool } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLongPressDirective } from '@/ui/directives/long-press';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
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

/** What is shown, with the root that it belongs to: another one may be chosen meanwhile. */
interface ShownFiles {
  root: AddonPrivateFilesRoot;
  files: AddonPrivateFilesEntry[];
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
  protected readonly root = signal<AddonPrivateFilesRoot>(
    CoreNavigator.getRouteParam<AddonPrivateFilesRoot>('root') ??
      (this.rights().showPrivateFiles ? 'my' : 'site'),
  );
  protected readonly content = pageContent<ShownFiles>({
    read: (options) => this.read(options),
    expire: (siteId) =>
      Promise.allSettled([
        AddonPrivateFiles.invalidateDirectory(this.root(), this.path, siteId),
        AddonPrivateFiles.invalidatePrivateFilesInfoForUser(siteId),
      ]),
    seen: async () => this.logView(),
    failureText: 'addon.privatefiles.couldnotloadfiles',
  });
  /** Where the chosen files lie; nothing outside of the choice of several. The records change with each answer. */
  private readonly selectedPaths = signal<ReadonlySet<string> | undefined>(undefined);
  /** Nothing outside of the choice of several files. */
  protected readonly selectedFiles = computed(() => {
    const paths = this.selectedPaths();

    return paths && (this.content.value()?.files ?? []).filter((file) => paths.has(pathOf(file)));
  });

  protected readonly title = computed(() => {
    // The name of the folder, else the last part of its path.
    const { filename, filepath = '' } = this.path ?? {};
    const name = filename || filepath.split('/').findLast(Boolean);

    return (
      name ||
      Translate.instant(
        this.root() === 'site' ? 'addon.privatefiles.sitefiles' : 'addon.privatefiles.files',
      )
    );
  });
  protected readonly component = computed(() =>
    this.content.value()?.root === 'my'
      ? AddonPrivateFilesProvider.PRIVATE_FILES_COMPONENT
      : AddonPrivateFilesProvider.SITE_FILES_COMPONENT,
  );
  protected readonly canDelete = computed(
    () => this.rights().canDelete && this.content.value()?.root === 'my',
  );
  protected readonly canUpload = computed(
    () =>
      this.rights().showUpload &&
      !this.path &&
      this.content.value()?.root === 'my' &&
      !this.selectedFiles(),
  );
  /** How much of the room is taken. */
  protected readonly usage = computed(() => {
    const { info } = this.content.value() ?? {};

    return info?.filecount
      ? {
          used: CoreText.bytesToSize(info.filesizewithoutreferences, 1),
          total: CoreText.bytesToSize(quotaOf(), 1),
        }
      : undefined;
  });

  constructor() {
    listen(CoreEvents.SITE_UPDATED, () => this.rights.set(readRights()), this.content.siteId);
  }

  protected async rootChanged(root: unknown): Promise<void> {
    if (root !== this.root()) {
      this.stopSelecting();
      this.root.set(root as AddonPrivateFilesRoot);
      await this.content.load();
      if (!this.content.isLoading()) {
        // When the others can't be read, those from before stay.
        this.root.update((chosen) => this.content.value()?.root ?? chosen);
      }
    }
  }

  protected async openFolder(folder: AddonPrivateFilesEntry): Promise<void> {
    const filename = folder.component ? '' : folder.filename;
    const name = encodeURIComponent(writeFolder({ ...folder, filename }))
      // As in "Notes (1)": they mean something in an address.
      .replaceAll('(', '%28')
      .replaceAll(')', '%29');
    await CoreNavigator.navigateToSitePath(`private/${this.root()}/${name}`);
  }

  protected async uploadFile(): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.fileuploader.errormustbeonlinetoupload', true);
      return;
    }
    try {
      await AddonPrivateFilesHelper.uploadPrivateFile(this.content.value()?.info);
      await this.content.refresh();
    } catch (error) {
      const message = 'core.fileuploader.errorwhileuploading';
      await CoreDomUtils.showErrorModalDefault(error, message, true);
    }
  }

  // Choosing several files.

  protected select(...files: AddonPrivateFilesEntry[]): void {
    if (this.canDelete()) {
      this.selectedPaths.update((paths = new Set()) => new Set([...paths, ...files.map(pathOf)]));
    }
  }

  protected isSelected(file: AddonPrivateFilesEntry): boolean {
    return this.selectedPaths()?.has(pathOf(file)) ?? false;
  }

  protected changeSelection(file: AddonPrivateFilesEntry, isSelected: boolean): void {
    if (isSelected) {
      this.select(file);
    } else {
      this.selectedPaths.update(
        (paths = new Set()) => new Set([...paths].filter((path) => path !== pathOf(file))),
      );
    }
  }

  protected selectAll(isSelected: boolean): void {
    this.selectedPaths.set(new Set(isSelected ? this.content.value()?.files.map(pathOf) : []));
  }

  protected stopSelecting(): void {
    this.selectedPaths.set(undefined);
  }

  // Deleting.

  protected async deleteSelectedFiles(): Promise<void> {
    await this.deleteFiles(this.selectedFiles() ?? []);
  }

  protected async openManagementFileMenu(
    item: AddonPrivateFilesFileComponent,
    file: AddonPrivateFilesEntry,
  ): Promise<void> {
    const { siteId } = this.content;
    const { AddonPrivateFilesFileActionsComponent } = await import('./file-actions');
    const { isDownloaded, fileIcon: icon } = item;
    const answer = await CoreModals.openSheet<{ status: AddonPrivateFilesFileAction }>(
      AddonPrivateFilesFileActionsComponent,
      { isDownloaded, filename: file.filename, icon },
    );
    if (answer?.status === 'deleteOnline') {
      await this.deleteFiles([file]);
    } else if (answer?.status === 'deleteOffline') {
      await deleteCopy(file, siteId);
    } else if (answer?.status === 'download') {
      await item.download();
    }
  }

  /** Deletes files on the site, after asking, and what this device has of them. */
  private async deleteFiles(files: AddonPrivateFilesEntry[]): Promise<void> {
    const { siteId } = this.content;
    const [{ filename }] = files;
    const isOne = files.length === 1;
    try {
      await CoreDomUtils.showDeleteConfirm(
        isOne ? 'core.confirmremoveselectedfile' : 'core.confirmremoveselectedfiles',
        { filename },
      );
    } catch {
      return;
    }

    const loading = await CoreLoadings.show('core.deleting', true);
    try {
      const copies = await this.findFilesIn(files);
      await AddonPrivateFiles.deleteFiles(files, siteId);
      this.stopSelecting();
      await Promise.all([
        this.content.refresh(),
        ...copies.map((copy) => deleteCopy(copy, siteId)),
      ]);
      const what = isOne
        ? filename
        : `${files.length} ${Translate.instant('addon.privatefiles.files')}`;
      void CoreToasts.show({
        message: Translate.instant('core.filedeletedsuccessfully', { filename: what }),
      });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
    } finally {
      await loading.dismiss();
    }
  }

  /** The files of the list and of its folders, as far as they are known. */
  private async findFilesIn(entries: AddonPrivateFilesEntry[]): Promise<AddonPrivateFilesEntry[]> {
    const { siteId } = this.content;
    const found = await Promise.all(
      entries.map(async (entry) =>
        entry.isdir
          ? this.findFilesIn(
              await CoreUtils.ignoreErrors(AddonPrivateFiles.getFiles(entry, 'my', { siteId }), []),
            )
          : [entry],
      ),
    );

    return found.flat();
  }

  private async read(options: CorePageReadOptions): Promise<ShownFiles> {
    const root = this.root();
    if (this.path) {
      return { root, files: await AddonPrivateFiles.getFiles(this.path, root, options) };
    }
    if (root === 'site') {
      return { root, files: await AddonPrivateFiles.getSiteFiles(options) };
    }
    const [files, info] = await Promise.all([
      AddonPrivateFiles.getPrivateFiles(options),
      this.rights().showUpload && quotaOf() > 0
        ? // People get at their files also when the site doesn't tell how much room is left.
          CoreUtils.ignoreErrors(AddonPrivateFiles.getPrivateFilesInfo(options))
        : undefined,
    ]);

    return { root, files, info };
  }

  private logView(): void {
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

const pathOf = ({ filepath, filename }: AddonPrivateFilesEntry) => `${filepath}${filename}`;

const quotaOf = () => CoreSites.getCurrentSite()?.getInfo()?.userquota ?? 0;

const readRights = () => ({
  showPrivateFiles: AddonPrivateFiles.canViewPrivateFiles(),
  showSiteFiles: AddonPrivateFiles.canViewSiteFiles(),
  showUpload: AddonPrivateFiles.canUploadFiles(),
  canDelete: AddonPrivateFiles.canDeletePrivateFiles(),
});

/** Takes a file from this device. The site keeps it. */
async function deleteCopy({ fileurl }: AddonPrivateFilesEntry, siteId: string): Promise<void> {
  try {
    if (fileurl) {
      await CoreFilepool.removeFileByUrl(siteId, fileurl);
    }
  } catch (error) {
    await CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
  }
}
