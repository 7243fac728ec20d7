import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import {
  isWritten,
  type ShownAssessment,
  type ShownSubmission,
  type ShownWorkshop,
} from '../shown-workshop';
import { ADDON_MOD_WORKSHOP_PAGE_NAME } from '../workshop-service';

/** An assessment in a list. A tap opens it. */
@Component({
  selector: 'addon-mod-workshop-assessment',
  template: `
    <ion-item button detail [disabled]="!isWritten() && !canEvaluate()" (click)="open()">
      <core-user-avatar slot="start" [user]="reviewer()" [linkProfile]="false" />
      <ion-label>
        <h3>{{ assessment().reviewerfullname }}</h3>
        @if (assessment().unsent ?? assessment().decision; as unsent) {
          <core-not-sent [of]="unsent" />
        } @else if (!isWritten()) {
          <p>{{ 'addon.mod_workshop.notassessed' | translate }}</p>
        }
        @if (assessment().weight > 1) {
          <p>{{ 'addon.mod_workshop.weightinfo' | translate: { $a: assessment().weight } }}</p>
        }
      </ion-label>
      @if (grade()) {
        <ion-note slot="end">{{ grade() }}</ion-note>
      }
    </ion-item>
  `,
  imports: [
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
    IonNote,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopAssessmentComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly submission = input.required<ShownSubmission>();
  readonly assessment = input.required<ShownAssessment>();

  protected readonly isWritten = computed(() => isWritten(this.assessment()));
  protected readonly canEvaluate = computed(() => {
    const { canallocate, canoverridegrades } = this.workshop().access;

    return canallocate || canoverridegrades;
  });
  protected readonly reviewer = computed(() => {
    const { reviewerid, reviewerfullname, reviewerpictureurl } = this.assessment();

    return { id: reviewerid, fullname: reviewerfullname, profileimageurl: reviewerpictureurl };
  });
  protected readonly grade = computed(() => CoreUtils.formatFloat(this.assessment().grade));

  protected async open(): Promise<void> {
    const { course, coursemodule } = this.workshop();
    const path = `${course}/${coursemodule}/${this.submission().id}/${this.assessment().id}`;
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_WORKSHOP_PAGE_NAME}/${path}`);
  }
}
