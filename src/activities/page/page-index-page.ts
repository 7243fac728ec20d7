import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseModuleManualCompletionComponent } from '@/course/module/manual-completion';
import { CoreCourseModuleNavigationComponent } from '@/course/module/module-navigation';
import { CoreCoursePageLoad } from '@/course/page-load';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { AddonModPageRecord } from './page.contract';
import { AddonModPageIndexComponent } from './page-index';
import { AddonModPage } from './page-service';

/** A page: its text, and the mark that it was read. */
@Component({
  selector: 'page-addon-mod-page-index',
  templateUrl: './page-index-page.html',
  styleUrl: '../../course/module/module-page.scss',
  imports: [
    AddonModPageIndexComponent,
    CoreBackButton,
    CoreCourseModuleManualCompletionComponent,
    CoreCourseModuleNavigationComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModPageIndexPage extends CoreCoursePageLoad {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  page?: AddonModPageRecord;

  protected async fetchContent(): Promise<void> {
    const { courseId, cmId } = this;
    [this.module, this.page] = await Promise.all([
      CoreCourse.getModule(cmId, courseId),
      AddonModPage.getPageData(courseId, cmId),
    ]);
  }

  protected invalidateContent(): Promise<void> {
    return AddonModPage.invalidateContent(this.cmId, this.courseId);
  }
}
