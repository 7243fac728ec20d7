import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreUser } from '@/services/user/user';
import { CompletionFollower } from './completion-follower';
import { CoreCourseModuleManualCompletionComponent } from './manual-completion';

/** How the state of a condition is shown. */
const LOOKS: Record<number, { key: string; icon?: string }> = {
  0: { key: 'core.course.completion_automatic:todo' },
  1: { key: 'core.course.completion_automatic:done', icon: 'fas-check' },
  2: { key: 'core.course.completion_automatic:done', icon: 'fas-check' },
  3: { key: 'core.course.completion_automatic:failed', icon: 'fas-xmark' },
};

/** Whether the person has done an activity: a button to mark it, or what it takes to complete it. */
@Component({
  selector: 'core-course-module-completion',
  template: `
    @if (current?.isautomatic) {
      @if (showCompletionConditions() && current!.details.length) {
        <ul
          [attr.aria-label]="'core.course.completionrequirements' | translate: { $a: moduleName() }"
        >
          @for (detail of current!.details; track $index) {
            @let status = hasStatus ? detail.rulevalue.status : 0;
            @let look = looks[status] ?? looks[0];
            <li
              [class.is-done]="look.icon === 'fas-check'"
              [class.is-failed]="look.icon === 'fas-xmark'"
            >
              @if (look.icon) {
                <ion-icon [name]="look.icon" aria-hidden="true" />
              }
              @if (hasStatus) {
                <strong>{{ look.key | translate }}</strong>
              }
              {{ detail.rulevalue.description }}
            </li>
          }
        </ul>
        @if (overrideNote) {
          <small class="text-quiet">{{ overrideNote }}</small>
        }
      }
    } @else if (showManualCompletion()) {
      <core-course-module-manual-completion [completion]="current" [moduleName]="moduleName()" />
    }
  `,
  styleUrl: './completion.scss',
  imports: [CoreCourseModuleManualCompletionComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleCompletionComponent extends CompletionFollower {
  readonly moduleId = input<number>();
  readonly showCompletionConditions = input(false, { transform: booleanAttribute });
  readonly showManualCompletion = input(false, { transform: booleanAttribute });

  protected readonly looks = LOOKS;
  /** Who has decided in place of the conditions. */
  protected overrideNote = '';

  /** Whether the conditions decide for this person. Where a teacher has, they say nothing. */
  protected get hasStatus(): boolean {
    return !!this.current?.istrackeduser && !this.current.overrideby;
  }

  protected override async describe(): Promise<void> {
    const { current } = this;
    if (!current?.isautomatic || !current.overrideby) {
      this.overrideNote = '';
      return;
    }
    const setby = await CoreUser.getUserFullNameWithDefault(current.overrideby, current.courseId);
    if (current === this.current) {
      const state = current.state ? 'done' : 'todo';
      this.overrideNote = Translate.instant(`core.course.completion_setby:auto:${state}`, {
        $a: setby,
      });
    }
  }
}
