import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CompletionFollower } from './completion-follower';
import { CoreCourseModuleManualCompletionComponent } from './manual-completion';

const LOOKS: Record<number, { icon: string; text: string }> = {
  0: { icon: 'far-circle', text: 'core.course.completion_legacy:todo' },
  1: { icon: 'fas-circle-check', text: 'core.course.completion_legacy:done' },
  2: { icon: 'fas-circle-check', text: 'core.course.completion_legacy:passed' },
  3: { icon: 'fas-circle-xmark', text: 'core.course.completion_legacy:failed' },
};

/** Whether the person has done an activity, as old sites tell it: by one sign, without the conditions. */
@Component({
  selector: 'core-course-module-completion-legacy',
  template: `
    @if (current()?.isautomatic) {
      @let look = looks[current()!.state] ?? looks[0];
      <ion-icon
        role="img"
        [name]="look.icon"
        [attr.aria-label]="look.text | translate: { $a: moduleName() }"
      />
    } @else {
      <core-course-module-manual-completion
        iconOnly
        [completion]="current()"
        [moduleName]="moduleName()"
      />
    }
  `,
  styles: `
    ion-icon {
      margin: var(--space-2);
      color: var(--text-quiet);
      font-size: var(--text-title);
    }
  `,
  imports: [CoreCourseModuleManualCompletionComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseModuleCompletionLegacyComponent extends CompletionFollower {
  readonly moduleId = input<number>();

  protected readonly looks = LOOKS;
}
