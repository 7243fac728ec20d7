import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreGrades } from '@/services/grades/grades';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreGradesCoursesManager } from './courses-manager';
import { CoreGradesCoursesSource } from './courses-source';

/** What the person has got in each course, beside the grades of the one chosen where there is room. */
@Component({
  selector: 'page-core-grades-courses',
  templateUrl: './courses-page.html',
  styleUrl: './courses-page.scss',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSplitViewComponent,
    IonBadge,
    IonButtons,
    IonContent,
    IonHeader,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreGradesCoursesPage implements AfterViewInit, OnDestroy {
  readonly courses = new CoreGradesCoursesManager(
    CoreItemsSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []),
    CoreGradesCoursesPage,
  );
  /** Why there is nothing to see. */
  errorMessage?: string;

  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  async ngAfterViewInit(): Promise<void> {
    await this.load();
    await this.courses.start(this.splitView());
  }

  ngOnDestroy(): void {
    this.courses.destroy();
  }

  async refreshGrades(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreGrades.invalidateCoursesGradesData());
    await CoreUtils.ignoreErrors(this.reload());
    await refresher?.complete();
  }

  protected async load(): Promise<void> {
    try {
      await this.reload();
    } catch (error) {
      this.courses.reset();
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.grades.errorloadcourses');
    }
  }

  private async reload(): Promise<void> {
    await this.courses.reload();
    this.errorMessage = undefined;
  }
}
