import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CompletionFollower, nameOfDecider } from './completion-follower';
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
    @if (current()?.isautomatic) {
      @if (showCompletionConditions() && current()!.details.length) {
        <ul
          [attr.aria-label]="'core.course.completionrequirements' | translate: { $a: moduleName() }"
        >
          @for (detail of current()!.details; track $index) {
            @let status = hasStatus() ? detail.rulevalue.status : 0;
            @let look = looks[status] ?? looks[0];
            <li
              [class.is-done]="look.icon === 'fas-check'"
              [class.is-failed]="look.icon === 'fas-xmark'"
            >
              @if (look.icon) {
                <ion-icon [name]="look.icon" aria-hidden="true" />
              }
              <strong>{{
                (hasStatus() ? look.key : 'core.course.completioncondition') | translate
              }}</strong>
              {{ detail.rulevalue.description }}
            </li>
          }
        </ul>
        @if (overrideNote(); as note) {
          <small class="text-quiet">{{ note }}</small>
        }
      }
    } @else if (showManualCompletion()) {
      <core-course-module-manual-completion [completion]="current()" [moduleName]="moduleName()" />
    }
  `,
  styleUrl: './completion.scss',
  imports: [CoreCourseModuleManualCompletionComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseModuleCompletionComponent extends CompletionFollower {
  readonly moduleId = input<number>();
  readonly showCompletionConditions = input(false, { transform: booleanAttribute });
  readonly showManualCompletion = input(false, { transform: booleanAttribute });

  protected readonly looks = LOOKS;
  /** Whether the conditions decide for this person. Where a teacher has, they say nothing. */
  protected readonly hasStatus = computed(() => {
    const current = this.current();

    return !!current?.istrackeduser && !current.overrideby;
  });
  protected readonly overrideNote = computed(() => {
    const setby = this.decider();
    const state = this.current()?.state ? 'done' : 'todo';

    return setby && Translate.instant(`core.course.completion_setby:auto:${state}`, { $a: setby });
  });

  private readonly decider = nameOfDecider(() =>
    this.current()?.isautomatic ? this.current() : undefined,
  );
}
