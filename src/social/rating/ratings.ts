import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreRating } from './rating';
import type { CoreRatingItemRating } from './rating.contract';

/** Who has given what to an item, in a modal. */
@Component({
  selector: 'core-rating-ratings',
  templateUrl: './ratings.html',
  imports: [
    CoreDateDayOrTimePipe,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'ion-page' },
})
export class CoreRatingRatingsComponent implements OnInit {
  @Input({ required: true }) contextLevel!: string;
  @Input({ required: true }) instanceId!: number;
  @Input({ required: true }) ratingComponent!: string;
  @Input({ required: true }) ratingArea!: string;
  @Input() aggregateMethod?: number;
  @Input({ required: true }) itemId!: number;
  @Input({ required: true }) scaleId!: number;
  @Input() courseId?: number;

  protected ratings: CoreRatingItemRating[] = [];
  protected loaded = false;
  protected readonly failure = new CoreReadFailure('core.rating.errorloading');

  ngOnInit(): Promise<void> {
    return this.load();
  }

  protected async load(): Promise<void> {
    const { contextLevel, instanceId, ratingComponent, ratingArea, itemId, scaleId } = this;
    this.loaded = false;
    try {
      this.ratings = await CoreRating.getItemRatings(
        contextLevel,
        instanceId,
        ratingComponent,
        ratingArea,
        itemId,
        scaleId,
        undefined,
        this.courseId,
      );
      this.failure.clear();
    } catch (error) {
      this.failure.tell(error);
    }
    this.loaded = true;
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }
}
