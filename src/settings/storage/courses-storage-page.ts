import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseHelper } from '@/services/course/course-helper';
import { deleteAfterAsking } from '@/services/downloads/delete-after-asking';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBytesToSizePipe } from '@/ui/pipes/bytes-to-size';
import { CoreSettingsHelper } from '../settings-helper';
import {
  type AddonStorageManagerCourseEntry,
  readStoredCourses,
  type StoredCourses,
} from './stored-courses';

/** Between two looks at the sizes while downloads run, in milliseconds. */
const PERIOD = 1000;

/** What the courses of a site take on this device, and how to get the room back. */
@Component({
  selector: 'page-addon-storagemanager-courses-storage',
  templateUrl: './courses-storage-page.html',
  styleUrl: './storage-page.scss',
  imports: [
    CoreBytesToSizePipe,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonStorageManagerCoursesStoragePage {
  protected readonly content = pageContent({ read: readStoredCourses });
  /** Of the whole account, with pictures of people and the like. It is known also when the courses can't be read. */
  protected readonly spaceUsage = pageContent({
    read: ({ siteId }) => CoreSettingsHelper.getSiteSpaceUsage(siteId),
  });
  /** Those that can be deleted now. */
  protected readonly completelyDownloadedCourses = computed(
    () => this.content.value()?.courses.filter(({ isDownloading }) => !isDownloading) ?? [],
  );

  constructor() {
    listen(
      CoreEvents.COURSE_STATUS_CHANGED,
      CoreUtils.throttle(() => void this.reread(), PERIOD),
      this.content.siteId,
    );
  }

  protected async openCourse({ id, title }: AddonStorageManagerCourseEntry): Promise<void> {
    await CoreNavigator.navigateToSitePath(`storage/${id}`, { params: { title } });
  }

  protected async deleteCourse({
    id,
    title,
    sizes,
  }: AddonStorageManagerCourseEntry): Promise<void> {
    const question = 'addon.storagemanager.confirmdeletedatafrom';
    await deleteAfterAsking(question, title, sizes?.total, () =>
      CoreCourseHelper.deleteCourseFiles(id),
    );
    await this.reread();
  }

  protected async deleteCompletelyDownloadedCourses({ deletable }: StoredCourses): Promise<void> {
    const courses = this.completelyDownloadedCourses();
    await deleteAfterAsking(
      'addon.storagemanager.confirmdeletecourses',
      '',
      deletable,
      async () => {
        const deletions = courses.map(({ id }) => CoreCourseHelper.deleteCourseFiles(id));
        await Promise.allSettled(deletions);
        await Promise.all(deletions);
      },
    );
    await this.reread();
  }

  /** It asks first, and tells by itself when it fails. */
  protected async deleteSiteStorage(): Promise<void> {
    const name = await CoreSites.getRequiredCurrentSite().getSiteName();
    await CoreUtils.ignoreErrors(CoreSettingsHelper.deleteSiteStorage(name, this.content.siteId));
    await this.reread();
  }

  /** What the site answers here takes some room, too. */
  private async reread(): Promise<void> {
    await this.content.reread();
    await this.spaceUsage.reread();
  }
}
