import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreCourseModuleInfoComponent } from './module-info';
import { CoreCourseModuleNavigationComponent } from './module-navigation';
import type { CoreCourseResourceComponentBase } from './resource-base';

/**
 * What all activities show alike: that they load, why they can't, what there is to know about them, and the way to the
 * next one. The activity's own content stands inside: `<core-course-activity [activity]="this"> ... </core-course-activity>`.
 */
@Component({
  selector: 'core-course-activity',
  template: `
    <core-loading [hideUntil]="!activity().showLoading">
      @if (activity().errorMessage !== undefined) {
        <core-empty-box icon="fas-triangle-exclamation" [message]="activity().errorMessage!">
          <ion-button fill="outline" (click)="activity().tryAgain()">
            {{ 'core.tryagain' | translate }}
          </ion-button>
        </core-empty-box>
      } @else {
        <div class="module-page">
          <core-course-module-info
            [module]="activity().module()"
            [courseId]="activity().courseId()"
            [description]="activity().description"
            [component]="activity().component"
            [componentId]="activity().componentId"
            [hasDataToSync]="activity().hasOffline"
            (completionChanged)="activity().onCompletionChange($event)"
          />
          <ng-content />
          @if (!activity().courseContentsPage) {
            <core-course-module-navigation
              [courseId]="activity().courseId()"
              [currentModuleId]="activity().componentId"
            />
          }
        </div>
      }
    </core-loading>
  `,
  styleUrl: './module-page.scss',
  imports: [
    CoreCourseModuleInfoComponent,
    CoreCourseModuleNavigationComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseActivityComponent {
  readonly activity = input.required<CoreCourseResourceComponentBase>();
}
