import { ChangeDetectionStrategy, Component, effect, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { ShownWorkshop } from '../shown-workshop';
import { AddonModWorkshop } from '../workshop-service';

/** What a teacher says about a submission or an assessment. */
@Component({
  selector: 'addon-mod-workshop-teacher-feedback',
  template: `
    <div class="teacher">
      @if (teacher(); as teacher) {
        <core-user-avatar [user]="teacher" [courseId]="workshop().course" [userId]="teacher.id" />
      }
      <h2>
        {{
          teacher()?.fullname
            ? ('addon.mod_workshop.feedbackby' | translate: { $a: teacher()!.fullname })
            : ('addon.mod_workshop.feedback' | translate)
        }}
      </h2>
    </div>
    <core-format-text
      [text]="text()"
      [component]="component"
      [componentId]="workshop().coursemodule"
    />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--space-3);
    }
    .teacher {
      --core-avatar-size: 36px;

      display: flex;
      align-items: center;
      gap: var(--space-3);
    }
  `,
  imports: [CoreFormatTextComponent, CoreUserAvatarComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopTeacherFeedbackComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly text = input.required<string>();
  /** Who has said it, where that is known. */
  readonly userId = input<number>();

  protected readonly component = AddonModWorkshop.component;
  protected readonly teacher = signal<CoreUserProfileRecord | undefined>(undefined);

  constructor() {
    effect(async () => {
      const userId = this.userId();
      const { course } = this.workshop();
      this.teacher.set(
        userId
          ? await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, course, true))
          : undefined,
      );
    });
  }
}
