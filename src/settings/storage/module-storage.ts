import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  inject,
  input,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { moduleDownload } from '@/services/downloads/buttons';
import { deleteAfterAsking } from '@/services/downloads/delete-after-asking';
import type { StoredSize } from '@/services/files/stored-sizes';
import { CoreDownloadStateComponent } from '@/ui/download-refresh/download-state';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreBytesToSizePipe } from '@/ui/pipes/bytes-to-size';

/** What an activity takes on this device, with ways to download and to delete it. */
@Component({
  selector: 'addon-storagemanager-module',
  templateUrl: './module-storage.html',
  styleUrl: './module-storage.scss',
  imports: [
    CoreBytesToSizePipe,
    CoreDownloadStateComponent,
    CoreFormatTextComponent,
    CoreModIconComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[hidden]': '!canDownload() && !size().size' },
})
export class AddonStorageManagerModuleComponent {
  readonly module = input.required<CoreCourseModuleData>();
  readonly size = input.required<StoredSize>();
  readonly canDownload = input(false, { transform: booleanAttribute });

  protected readonly download = moduleDownload(this.module, (status) =>
    this.module().handlerData?.updateStatus?.(status),
  );

  constructor() {
    effect(() => {
      if (this.module().handlerData?.showDownloadButton) {
        untracked(() => this.download.follow());
      }
    });
    inject(DestroyRef).onDestroy(() => {
      this.download.stop();
      this.module().handlerData?.onDestroy?.();
    });
  }

  protected async deleteForModule(): Promise<void> {
    const module = this.module();
    const question = 'addon.storagemanager.confirmdeletedatafrom';
    await deleteAfterAsking(question, module.name, this.size(), () =>
      CoreCourseHelper.removeModuleStoredData(module),
    );
  }
}
