import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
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
    <core-navbar-buttons slot="end">
      @if (activity().courseContentsPage) {
        <core-context-menu>
          <core-context-menu-item
            [priority]="5000"
            [content]="'core.info' | translate"
            iconAction="fas-circle-info"
            (action)="activity().openModuleSummary()"
          />
        </core-context-menu>
      } @else {
        <ion-button
          fill="clear"
          aria-haspopup="dialog"
          [attr.aria-label]="'core.info' | translate"
          (click)="activity().openModuleSummary()"
        >
          <ion-icon slot="icon-only" name="fas-circle-info" aria-hidden="true" />
        </ion-button>
      }
    </core-navbar-buttons>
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
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreNavBarButtonsComponent,
    IonIcon,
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
