/*
 * Lists what can be done with one course and hands the chosen option to the popover as it closes,
 * so whoever opened the menu has to act on it. The entries are worked out from the two inputs each
 * time the template reads them, and no copy is kept. A download state that changes while the menu
 * is open therefore shows in the icon, the text and the spinner at the next check.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { UiPopovers } from '@/services/dialogs/ui-overlays';
import type { DownloadButtonState } from '@/services/downloads/button-state';

export type CoreCoursesCourseOption =
  'download' | 'delete' | 'hide' | 'show' | 'favourite' | 'unfavourite';

interface Entry {
  option: CoreCoursesCourseOption;
  icon: string;
  /** The key of its text. */
  text: string;
}

/** What somebody can do with one of their courses. It answers the choice; the list item carries it out. */
@Component({
  selector: 'core-courses-course-options-menu',
  template: `
    <ion-list lines="none">
      @for (entry of entries; track entry.option) {
        <ion-item button [detail]="false" (click)="action(entry.option)">
          @if (entry.option === 'download' && prefetch.loading) {
            <ion-spinner slot="start" [attr.aria-label]="'core.loading' | translate" />
          } @else {
            <ion-icon slot="start" [name]="entry.icon" aria-hidden="true" />
          }
          <ion-label>{{ entry.text | translate }}</ion-label>
        </ion-item>
      }
    </ion-list>
  `,
  imports: [IonIcon, IonItem, IonLabel, IonList, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCoursesCourseOptionsMenuComponent {
  @Input({ required: true }) course!: Partial<CoreEnrolledCourseRecord>;
  @Input({ required: true }) prefetch!: DownloadButtonState;

  /**
   * Read once when the menu is created, unlike the entries, which follow their inputs.
   */
  private readonly downloadCourseEnabled = !CoreCourses.isDownloadCourseDisabledInSite();

  /**
   * Gives two to four entries, in a fixed order. A hidden favourite with stored data, where
   * downloads are enabled, gets download, delete, show and unfavourite. The record may be partial:
   * without "hidden" and "isfavourite" the last two are hide and favourite. No option occurs
   * twice, which the template needs because it tracks entries by option.
   */
  protected get entries(): Entry[] {
    const { hidden, isfavourite } = this.course;
    // Deleting depends on isStored alone, so stored data can still be removed where downloading is
    // switched off.
    const { icon, statusTranslatable, isStored } = this.prefetch;

    return [
      ...(this.downloadCourseEnabled
        ? [{ option: 'download' as const, icon, text: statusTranslatable }]
        : []),
      ...(isStored
        ? [
            {
              option: 'delete' as const,
              icon: 'fas-trash',
              text: 'addon.storagemanager.deletedata',
            },
          ]
        : []),
      hidden
        ? { option: 'show', icon: 'fas-eye-slash', text: 'core.courses.show' }
        : { option: 'hide', icon: 'fas-eye', text: 'core.courses.hidecourse' },
      isfavourite
        ? { option: 'unfavourite', icon: 'far-star', text: 'core.courses.removefromfavourites' }
        : { option: 'favourite', icon: 'fas-star', text: 'core.courses.addtofavourites' },
    ];
  }

  protected action(option: CoreCoursesCourseOption): void {
    void UiPopovers.dismiss(option);
  }
}
