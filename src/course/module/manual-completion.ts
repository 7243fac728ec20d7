import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreUser } from '@/services/user/user';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CompletionFollower } from './completion-follower';

/** Marks an activity as done, or takes the mark back. */
@Component({
  selector: 'core-course-module-manual-completion',
  template: `
    @if (current && !current.isautomatic) {
      <button
        type="button"
        [class.is-done]="isDone"
        [disabled]="!current.istrackeduser"
        [attr.aria-label]="current.istrackeduser ? accessibleDescription : null"
        [attr.aria-busy]="isSending"
        (click)="completionClicked($event)"
      >
        <span class="mark">
          @if (isDone) {
            <ion-icon name="fas-check" aria-hidden="true" />
          }
        </span>
        @if (!iconOnly()) {
          <span class="words">
            {{ 'core.course.completion_manual:' + (isDone ? 'done' : 'markdone') | translate }}
          </span>
        }
        @if (current.istrackeduser && current.offline) {
          <core-not-sent iconOnly text="core.course.manualcompletionnotsynced" />
        }
      </button>
      @if (current.istrackeduser && current.offline) {
        <span class="sr-only" role="status">
          {{ 'core.course.manualcompletionnotsynced' | translate }}
        </span>
      }
    }
  `,
  styleUrl: './manual-completion.scss',
  imports: [CoreNotSentComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleManualCompletionComponent extends CompletionFollower {
  /** Leaves out the words. */
  readonly iconOnly = input(false, { transform: booleanAttribute });

  protected accessibleDescription?: string;
  protected isSending = false;

  protected get isDone(): boolean {
    return !!this.current?.istrackeduser && !!this.current.state;
  }

  protected async completionClicked(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const completion = this.current;
    if (!completion || this.isSending) {
      return;
    }

    this.isSending = true;
    try {
      await CoreCourseHelper.changeManualCompletion(completion);
      CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.isSending = false;
    }
  }

  protected override async describe(): Promise<void> {
    const { current } = this;
    if (!current || current.isautomatic) {
      return;
    }
    const state = current.state ? 'done' : 'markdone';
    if (!current.overrideby) {
      this.accessibleDescription = Translate.instant(
        `core.course.completion_manual:aria:${state}`,
        { $a: this.moduleName() },
      );
      return;
    }

    const setby = await CoreUser.getUserFullNameWithDefault(current.overrideby, current.courseId);
    if (current === this.current) {
      this.accessibleDescription = Translate.instant(
        `core.course.completion_setby:manual:${state}`,
        { $a: { activityname: this.moduleName(), setby } },
      );
    }
  }
}
