import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreUtils } from '@/services/util/utils';
import { CoreNoticeComponent } from '@/ui/notice/notice';

/** In the place of a form that can't be sent any more: people can read, copy or give up what they had filled in. */
@Component({
  selector: 'core-course-left-over',
  template: `
    <core-notice icon="fas-pen" kind="warning" role="status">
      {{ 'core.course.leftover' | translate }}
      <ion-button fill="clear" (click)="show()">{{
        'core.course.showwork' | translate
      }}</ion-button>
      <ion-button fill="clear" (click)="discard()">
        {{ 'core.course.discardwork' | translate }}
      </ion-button>
    </core-notice>
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseLeftOverComponent {
  /** Markup. */
  readonly text = input.required<string>();

  readonly discarded = output();

  protected async show(): Promise<void> {
    await CoreContentViewer.viewText(Translate.instant('core.course.writtenwork'), this.text(), {
      displayCopyButton: true,
      filter: false,
    });
  }

  protected async discard(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (await CoreUtils.promiseWorks(isSure)) {
      this.discarded.emit();
    }
  }
}
