import { ChangeDetectionStrategy, Component, computed, effect, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';

import { SharedInbox, type SharedDelivery } from '@/platform/shared-inbox';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { FileRowComponent } from '@/ui/files/file-row';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSitePickerComponent } from '@/ui/site-picker/site-picker';
import { CoreSharedFiles } from './shared-files';
import { CoreSharedFilesHelper } from './shared-files-helper';

/**
 * Asks whether to keep what other apps have shared, and for which account. Nothing is kept before. What came later is asked
 * about afterwards.
 */
@Component({
  selector: 'page-core-shared-files-choose-site',
  templateUrl: './site-choice-page.html',
  styleUrl: './site-choice-page.scss',
  imports: [
    CorePageHeaderComponent,
    CoreSitePickerComponent,
    FileRowComponent,
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSharedFilesSiteChoicePage {
  protected readonly files = computed(() => this.delivery()?.files ?? []);
  protected readonly siteId = signal(CoreSites.getCurrentSiteId());
  /** The names that the account has already. */
  protected readonly taken = signal<string[]>([]);
  protected readonly rows = computed(() =>
    this.files().map(({ name, size }) => ({
      name,
      icon: CoreMimetypeUtils.getFileIcon(name),
      details: [CoreText.bytesToSize(size, 1)],
    })),
  );
  protected readonly hasClash = computed(() =>
    this.files().some(({ name }) => this.taken().includes(name.toLowerCase())),
  );
  protected readonly replaces = signal(false);
  protected readonly isStoring = signal(false);
  private readonly delivery = signal<SharedDelivery | undefined>(undefined);

  constructor() {
    void this.showNext();
    effect(() => void this.readNames(this.siteId()));
  }

  protected async keep(): Promise<void> {
    this.isStoring.set(true);
    try {
      await CoreSharedFilesHelper.storeSharedFilesInSite(
        this.files(),
        this.siteId(),
        this.hasClash() && this.replaces(),
      );
    } catch (error) {
      // They wait on, so that nothing is lost while somebody makes room.
      await CoreDomUtils.showErrorModal(error);
      this.isStoring.set(false);
      return;
    }
    void CoreToasts.show({ message: Translate.instant('core.sharedfiles.successstorefile') });
    await this.goOn();
  }

  /** For when these files were kept, or aren't wanted. */
  protected async goOn(): Promise<void> {
    const delivery = this.delivery();
    if (delivery) {
      await SharedInbox.remove(delivery);
    }
    if (!(await this.showNext())) {
      await CoreNavigator.back();
    }
  }

  private async showNext(): Promise<boolean> {
    const delivery = await SharedInbox.getNext();
    if (delivery) {
      this.delivery.set(delivery);
      this.replaces.set(false);
      this.isStoring.set(false);
      await this.readNames(this.siteId());
    }

    return !!delivery;
  }

  private async readNames(siteId: string): Promise<void> {
    const files = siteId ? await CoreSharedFiles.getSiteSharedFiles(siteId) : [];
    if (siteId === this.siteId()) {
      this.taken.set(files.map(({ name }) => name.toLowerCase()));
    }
  }
}
