import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseModuleCompletionData } from '@/services/course/course-data';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreCourseModuleInfoComponent } from './module-info';
import { CoreCourseModuleManualCompletionComponent } from './manual-completion';
import { CoreCourseModuleNavigationComponent } from './module-navigation';
import type { CoreCourseResourceComponentBase } from './resource-base';
import { CoreCourseUnsentWorkComponent } from './unsent-work';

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
    <core-loading shape="text" [hideUntil]="!activity().showLoading">
      @if (activity().errorMessage !== undefined) {
        <core-load-error [message]="activity().errorMessage!" (tryAgain)="activity().tryAgain()" />
      } @else {
        <div class="module-page reading-width">
          @if (activity().syncService; as syncService) {
            <core-course-unsent-work
              [syncService]="syncService"
              [instance]="activity().module().instance"
              [moduleName]="activity().module().modplural"
              [hasNewer]="activity().hasNewerWork"
              [reads]="activity().reads()"
            />
          }
          @if (!activity().isPart) {
            <core-course-module-info
              [module]="activity().module()"
              [description]="activity().description"
              [component]="activity().component"
              [componentId]="activity().componentId"
              [hasDataToSync]="activity().hasOffline && !activity().syncService"
              (completionChanged)="activity().onCompletionChange($event)"
            />
          }
          <ng-content />
          @if (isInfoAway() && manualCompletion; as completion) {
            <core-course-module-manual-completion
              [completion]="completion"
              [moduleName]="activity().module().name"
              (completionChanged)="activity().onCompletionChange($event)"
            />
          }
        </div>
      }
      @if (!activity().courseContentsPage && !activity().isPart) {
        <core-course-module-navigation
          collapsible-footer
          appearOnBottom
          [courseId]="activity().courseId()"
          [currentModuleId]="activity().componentId"
        />
      }
    </core-loading>
  `,
  styleUrl: './module-page.scss',
  imports: [
    CoreCollapsibleFooterDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreLoadErrorComponent,
    CoreNavBarButtonsComponent,
    IonIcon,
    CoreCourseModuleInfoComponent,
    CoreCourseModuleManualCompletionComponent,
    CoreCourseModuleNavigationComponent,
    CoreCourseUnsentWorkComponent,
    CoreLoadingComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseActivityComponent {
  readonly activity = input.required<CoreCourseResourceComponentBase>();

  /** Whether people have read on past the mark at the top. Then there is another one at the end. */
  protected readonly isInfoAway = signal(false);
  private readonly info = viewChild(CoreCourseModuleInfoComponent, { read: ElementRef });

  protected get manualCompletion(): CoreCourseModuleCompletionData | undefined {
    const { completiondata } = this.activity().module();

    return completiondata?.isautomatic ? undefined : completiondata;
  }

  constructor() {
    const watch = new IntersectionObserver((entries) =>
      this.isInfoAway.set(!entries.at(-1)!.isIntersecting),
    );
    effect(() => {
      watch.disconnect();
      const info = this.info();
      if (info) {
        watch.observe(info.nativeElement);
      }
    });
    inject(DestroyRef).onDestroy(() => watch.disconnect());
  }
}
