import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLinkDirective } from '@/ui/link/link';

/** Says that an activity can't be used here, and leads to it on the site. */
@Component({
  selector: 'core-course-unsupported-module',
  template: `
    <core-empty-box icon="fas-up-right-from-square" [message]="'core.course.' + reason | translate">
      @if (module().uservisible !== false && module().url) {
        <ion-button core-link [href]="module().url!" [showBrowserWarning]="false">
          {{ 'core.openinbrowser' | translate }}
        </ion-button>
      }
    </core-empty-box>
  `,
  imports: [CoreEmptyBoxComponent, CoreLinkDirective, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseUnsupportedModuleComponent {
  readonly module = input.required<CoreCourseModuleData>();

  protected get reason(): string {
    const isDisabled = CoreCourseModuleDelegate.isModuleDisabledInSite(this.module().modname);

    return isDisabled ? 'disabledmodule' : 'unsupportedmodule';
  }
}
