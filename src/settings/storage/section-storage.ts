import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseSectionDownloadComponent } from '@/course/contents/section-download';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { sectionContentIsModule } from '@/services/course/sections';
import { isAnythingComing } from '@/services/downloads/contents';
import { deleteAfterAsking } from '@/services/downloads/delete-after-asking';
import type { CourseSizes } from '@/services/downloads/sizes';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreBytesToSizePipe } from '@/ui/pipes/bytes-to-size';
import { AddonStorageManagerModuleComponent } from './module-storage';

/** What a section takes on this device, and, when it is open, each of its activities and the sections inside it. */
@Component({
  selector: 'addon-storagemanager-section',
  templateUrl: './section-storage.html',
  styleUrl: './section-storage.scss',
  imports: [
    AddonStorageManagerModuleComponent,
    CoreBytesToSizePipe,
    CoreCourseSectionDownloadComponent,
    CoreFormatTextComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[id]': '"addons-course-storage-" + section().id',
    '[hidden]': '!entries().length || (!canDownload() && !size().size)',
  },
})
export class AddonStorageManagerSectionComponent {
  readonly section = input.required<CoreCourseSectionData>();
  /** Of the course. */
  readonly sizes = input.required<CourseSizes>();
  readonly canDownload = input(false, { transform: booleanAttribute });
  /** The ids of all sections that are open. */
  readonly open = input.required<ReadonlySet<number>>();

  /** Somebody wants to open or close the section with this id. */
  readonly toggled = output<number>();

  /** The first section of some courses has none. */
  protected readonly name = computed(
    () => this.section().name || Translate.instant('core.settings.general'),
  );
  protected readonly isOpen = computed(() => this.open().has(this.section().id));
  protected readonly entries = computed(() =>
    this.section().contents.map((entry) =>
      sectionContentIsModule(entry)
        ? { id: `module ${entry.id}`, module: entry }
        : { id: `section ${entry.id}`, inner: entry },
    ),
  );
  protected readonly modules = computed(() => CoreCourse.getSectionsModules([this.section()]));
  protected readonly size = computed(() => this.sizes().of(this.modules()));
  /** What comes right now can't be deleted with the rest. */
  protected readonly isComing = computed(() =>
    isAnythingComing(this.siteId, this.section().course, [this.section()]),
  );

  private readonly siteId = CoreSites.getCurrentSiteId();

  protected async deleteForSection(): Promise<void> {
    const question = 'addon.storagemanager.confirmdeletedatafrom';
    await deleteAfterAsking(question, this.name(), this.size(), async () => {
      const deletions = this.modules().map((module) =>
        CoreCourseHelper.removeModuleStoredData(module),
      );
      await Promise.allSettled(deletions);
      await Promise.all(deletions);
    });
  }
}
