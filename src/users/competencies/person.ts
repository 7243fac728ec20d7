/*
 * Shows the avatar and full name of the person whose competencies a page is about.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { CoreUserAvatarUser } from '@/ui/user/person';

/** Whose competencies these are. */
@Component({
  selector: 'addon-competency-person',
  template: `
    <core-user-avatar [user]="user()" [courseId]="courseId()" />
    <strong>{{ user().fullname }}</strong>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-3);
      margin-block-end: var(--space-4);
      overflow-wrap: anywhere;
    }
  `,
  imports: [CoreUserAvatarComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyPersonComponent {
  /**
   * Required, so a page whose `user` may be undefined has to check that before it renders this
   * component.
   */
  readonly user = input.required<CoreUserAvatarUser>();
  /**
   * Optional, and just handed on to the avatar.
   */
  readonly courseId = input<number>();
}
