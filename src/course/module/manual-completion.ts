import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { QuickTaps } from '@/ui/quick-taps';
import { CompletionFollower, nameOfDecider } from './completion-follower';

/** Marks an activity as done, or takes the mark back. */
@Component({
  selector: 'core-course-module-manual-completion',
  template: `
    @if (manual(); as manual) {
      <button
        type="button"
        [class.is-done]="isDone()"
        [disabled]="!manual.istrackeduser"
        [attr.aria-label]="manual.istrackeduser ? accessibleDescription() : null"
        [attr.aria-busy]="isSending()"
        (click)="completionClicked($event)"
      >
        <span class="mark">
          @if (isDone()) {
            <ion-icon name="fas-check" aria-hidden="true" />
          }
        </span>
        @if (!iconOnly()) {
          <span class="words">
            {{ 'core.course.completion_manual:' + (isDone() ? 'done' : 'markdone') | translate }}
          </span>
        }
        @if (manual.istrackeduser && manual.offline) {
          <core-not-sent iconOnly text="core.course.manualcompletionnotsynced" />
        }
      </button>
      @if (manual.istrackeduser && manual.offline) {
        <span class="sr-only" role="status">
          {{ 'core.course.manualcompletionnotsynced' | translate }}
        </span>
      }
    }
  `,
  styleUrl: './manual-completion.scss',
  imports: [CoreNotSentComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseModuleManualCompletionComponent extends CompletionFollower {
  /** Leaves out the words. */
  readonly iconOnly = input(false, { transform: booleanAttribute });

  /** Nothing where conditions decide. */
  protected readonly manual = computed(() =>
    this.current()?.isautomatic ? undefined : this.current(),
  );
  protected readonly isDone = computed(
    () => !!this.manual()?.istrackeduser && !!this.manual()?.state,
  );
  protected readonly isSending = signal(false);
  protected readonly accessibleDescription = computed(() => {
    const state = this.manual()?.state ? 'done' : 'markdone';
    const activityname = this.moduleName();
    const setby = this.decider();

    return setby
      ? Translate.instant(`core.course.completion_setby:manual:${state}`, {
          $a: { activityname, setby },
        })
      : Translate.instant(`core.course.completion_manual:aria:${state}`, { $a: activityname });
  });

  private readonly taps = new QuickTaps();
  private readonly decider = nameOfDecider(this.manual);

  protected async completionClicked(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const completion = this.manual();
    if (!completion || this.isSending() || this.taps.isRepeated(event)) {
      return;
    }

    this.isSending.set(true);
    try {
      await CoreCourseHelper.changeManualCompletion(completion);
      CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion });
      this.taps.noteChange();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.isSending.set(false);
    }
  }
}
