import { ChangeDetectionStrategy, Component, OnDestroy, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemNavigationComponent } from '@/ui/swipe-navigation/item-navigation';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonModAssign } from '../assign-service';
import { AddonModAssignSubmissionComponent } from '../submission/submission';
import {
  AddonModAssignParticipantsSource,
  type AssignFilter,
  type AssignListEntry,
} from './participants-source';

/** Where a teacher reads somebody's work and grades it, one after the other. */
@Component({
  selector: 'page-addon-mod-assign-review',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate" />
        </ion-buttons>
        <ion-title>
          <!-- For those who hear what they have chosen from the list. -->
          <h1 [attr.aria-description]="submission()?.content?.value()?.participant?.fullname">
            <core-format-text [text]="submission()?.content?.value()?.assign?.name" />
          </h1>
        </ion-title>
        <ion-buttons slot="end">
          @if (submission()?.canSaveGrades) {
            <ion-button fill="clear" (click)="submission()!.submitGrade()">
              {{ 'core.save' | translate }}
            </ion-button>
          }
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [core-swipe-navigation]="people">
      <ion-refresher slot="fixed" (ionRefresh)="refresh($event.target)">
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />
      </ion-refresher>
      <div class="list-width">
        <addon-mod-assign-submission
          [courseId]="courseId"
          [moduleId]="cmId"
          [submitId]="submitId"
        />
      </div>
      <core-item-navigation
        collapsible-footer
        appearOnBottom
        [manager]="people"
        [nameOf]="nameOf"
      />
    </ion-content>
  `,
  styles: `
    // Work and grade stand beside each other where there is room.
    .list-width {
      padding: var(--space-4);
    }
  `,
  imports: [
    AddonModAssignSubmissionComponent,
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreFormatTextComponent,
    CoreItemNavigationComponent,
    CoreSwipeNavigationDirective,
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
export class AddonModAssignReviewPage implements CorePageWithInput, OnDestroy {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly submitId = CoreNavigator.getRouteNumberParam('submitId') ?? 0;
  protected readonly submission = viewChild(AddonModAssignSubmissionComponent);
  /** The others of the list from which the page was opened. */
  protected readonly source = CoreItemsSourcesTracker.getOrCreateSource(
    AddonModAssignParticipantsSource,
    [
      this.cmId,
      CoreNavigator.getRouteNumberParam('groupId') ?? 0,
      (CoreNavigator.getRouteParam('filter') ?? '') as AssignFilter,
    ],
  );
  protected readonly people = new CoreSwipeItemsNavigator(this.source);

  protected readonly nameOf = ({ id, fullname }: AssignListEntry): string =>
    fullname ?? `${Translate.instant('addon.mod_assign.hiddenuser')} ${id}`;

  ngOnDestroy(): void {
    this.people.destroy();
  }

  async canLeave(): Promise<boolean> {
    return (await this.submission()?.canLeave()) ?? true;
  }

  protected async refresh(refresher: HTMLIonRefresherElement): Promise<void> {
    await AddonModAssign.invalidateContent(this.cmId);
    await this.submission()?.content.reread();
    await refresher.complete();
  }
}
