import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreCoursePageLoad } from '../page-load';
import { CoreCourseModuleManualCompletionComponent } from './manual-completion';
import { CoreCourseModuleNavigationComponent } from './module-navigation';

/** What is known of an activity that can't be opened here, and the way to it on the site. */
@Component({
  selector: 'page-core-course-module-preview',
  templateUrl: './module-preview-page.html',
  styleUrl: './module-page.scss',
  imports: [
    CoreBackButton,
    CoreCourseModuleManualCompletionComponent,
    CoreCourseModuleNavigationComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModulePreviewPage extends CoreCoursePageLoad {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');

  protected async fetchContent(): Promise<void> {
    this.module = await CoreCourse.getModule(this.cmId, this.courseId);
  }

  protected invalidateContent(): Promise<void> {
    return CoreCourse.invalidateModule(this.cmId);
  }
}
