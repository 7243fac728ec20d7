import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { ScormMode } from '../run-time/data-model';
import type { AddonModScormTocEntry } from '../scorm-helper';
import { AddonModScormContentsListComponent } from './contents-list';

/** The contents beside the part that is played. It closes with the entry that was chosen. */
@Component({
  selector: 'addon-mod-scorm-toc',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'addon.mod_scorm.toc' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (attemptToContinue; as number) {
        <core-notice icon="fas-circle-info">
          {{ 'addon.mod_scorm.dataattemptshown' | translate: { number } }}
        </core-notice>
      }
      @if (mode === 'browse') {
        <core-notice icon="fas-eye">{{ 'addon.mod_scorm.browsemode' | translate }}</core-notice>
      } @else if (mode === 'review') {
        <core-notice icon="fas-eye">{{ 'addon.mod_scorm.reviewmode' | translate }}</core-notice>
      }
      <addon-mod-scorm-contents-list
        [toc]="toc"
        [selected]="selected"
        [canViewScores]="canViewScores"
        (choose)="close($event)"
      />
    </ion-content>
  `,
  styles: `
    core-notice {
      margin: var(--space-3) var(--row-inset);
    }
  `,
  imports: [
    AddonModScormContentsListComponent,
    CoreNoticeComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModScormTocComponent {
  // The kit sets them once, before the panel shows.
  @Input() toc: AddonModScormTocEntry[] = [];
  /** The number of an earlier attempt that is gone on with. */
  @Input() attemptToContinue?: number;
  @Input() selected?: number;
  @Input() canViewScores = false;
  @Input() mode: ScormMode = 'normal';

  protected close(entry?: AddonModScormTocEntry): void {
    void UiModals.dismiss(entry);
  }
}
