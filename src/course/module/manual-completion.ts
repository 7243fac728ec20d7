import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  OnDestroy,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseModuleCompletionRecord } from '@/services/course/course.contract';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreUser } from '@/services/user/user';

/** Marks an activity as done, or takes the mark back. All that show the same activity follow. */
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
        @if (isDone) {
          <ion-icon name="fas-check" aria-hidden="true" />
        }
        {{ 'core.course.completion_manual:' + (isDone ? 'done' : 'markdone') | translate }}
      </button>
    }
  `,
  styleUrl: './manual-completion.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleManualCompletionComponent implements OnChanges, OnDestroy {
  readonly completion = input<CoreCourseModuleCompletionRecord>();
  readonly moduleName = input('');

  readonly completionChanged = output<CoreCourseModuleCompletionRecord>();

  protected current?: CoreCourseModuleCompletionRecord;
  protected accessibleDescription?: string;
  protected isSending = false;

  private readonly completionObserver = CoreEvents.on(
    CoreEvents.MANUAL_COMPLETION_CHANGED,
    ({ completion }) => {
      // Site plug-ins may give ids as texts.
      if (this.current && Number(completion.cmid) === Number(this.current.cmid)) {
        this.current = completion;
        void this.calculateData();
        this.completionChanged.emit(completion);
      }
    },
  );

  protected get isDone(): boolean {
    return !!this.current?.istrackeduser && !!this.current.state;
  }

  ngOnChanges(): void {
    this.current = this.completion();
    void this.calculateData();
  }

  ngOnDestroy(): void {
    this.completionObserver.off();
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

  private async calculateData(): Promise<void> {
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
