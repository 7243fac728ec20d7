import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import { DownloadStatus } from '@/services/files/download-status';
import { CoreCourseImageComponent } from '@/ui/course-image/course-image';
import { CoreDownloadRefreshComponent } from '@/ui/download-refresh/download-refresh';
import { CoreHorizontalScrollControlsComponent } from '@/ui/horizontal-scroll/horizontal-scroll-controls';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import {
  type CoreNavigationBarItem,
  CoreNavigationBarComponent,
} from '@/ui/navigation-bar/navigation-bar';
import { CoreDeletionNoticeComponent } from '@/ui/not-sent/deletion-notice';
import { CoreItemStateComponent } from '@/ui/not-sent/item-state';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreUnsentNoticesComponent } from '@/ui/not-sent/unsent-notices';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';

/** Courses and activities: their pictures, how far one has got, and what is on the device. */
@Component({
  selector: 'gallery-activities',
  templateUrl: './activities.html',
  styleUrl: './activities.scss',
  imports: [
    CoreCourseImageComponent,
    CoreDeletionNoticeComponent,
    CoreDownloadRefreshComponent,
    CoreHorizontalScrollControlsComponent,
    CoreItemStateComponent,
    CoreModIconComponent,
    CoreNavigationBarComponent,
    CoreNotSentComponent,
    CoreNoticeComponent,
    CoreProgressBarComponent,
    CoreUnsentNoticesComponent,
    IonButton,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryActivitiesComponent {
  readonly activities = [
    { modname: 'assign', purpose: 'assessment', name: 'Essay: a day at the market' },
    { modname: 'forum', purpose: 'collaboration', name: 'Questions about the trip' },
    { modname: 'page', purpose: 'content', name: 'How mangroves protect the coast' },
    { modname: 'chat', purpose: 'communication', name: 'Office hours' },
    { modname: 'h5pactivity', purpose: 'interactivecontent', name: 'Label the parts of a cell' },
    {
      modname: 'attendance',
      purpose: 'administration',
      name: 'A type that the app has no icon of',
    },
    { modname: 'quiz', purpose: 'assessment', name: 'Lost icon', modicon: 'assets/missing.svg' },
  ];
  readonly refused = { problem: 'The forum is closed.' };
  readonly statuses = [
    DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED,
    DownloadStatus.DOWNLOADING,
    DownloadStatus.OUTDATED,
    DownloadStatus.DOWNLOADED,
  ];
  readonly courses = Array.from({ length: 10 }, (_, id) => ({ id }));
  readonly pictured = { id: 3, courseimage: 'assets/img/icon-512.png' };
  readonly lostPicture = { id: 7, courseimage: 'assets/img/missing.png' };

  chapters: CoreNavigationBarItem<number>[] = [
    'Salt water and fresh water',
    'Roots that breathe',
    'Who lives here',
    'For teachers',
    'What you can do',
  ].map((title, index) => ({ item: index, title, enabled: index !== 3, current: index === 2 }));

  status: string = DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;

  openChapter(chapter: number): void {
    this.chapters = this.chapters.map((one) => ({ ...one, current: one.item === chapter }));
  }

  download(): void {
    this.status = DownloadStatus.DOWNLOADING;
    setTimeout(() => (this.status = DownloadStatus.DOWNLOADED), 800);
  }
}
