import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserDetailComponent } from './user-detail';

/** A field that the site has added to its profiles, with what the person has answered. */
@Component({
  selector: 'core-user-profile-field',
  template: `
    <core-user-detail>
      <core-format-text
        label
        [text]="field().name"
        [contextLevel]="contextLevel()"
        [contextInstanceId]="contextInstanceId()"
        wsNotFiltered
      />
      @switch (field().type) {
        @case ('checkbox') {
          {{ (isTicked ? 'core.yes' : 'core.no') | translate }}
        }
        @case ('datetime') {
          @if (+field().value; as seconds) {
            {{ seconds * 1000 | coreFormatDate: 'strftimedaydate' }}
          }
        }
        @default {
          <core-format-text
            [text]="field().value"
            [contextLevel]="contextLevel()"
            [contextInstanceId]="contextInstanceId()"
            [courseId]="courseId()"
            wsNotFiltered
          />
        }
      }
    </core-user-detail>
  `,
  imports: [CoreFormatDatePipe, CoreFormatTextComponent, CoreUserDetailComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserProfileFieldComponent {
  readonly field = input.required<NonNullable<CoreUserProfileRecord['customfields']>[number]>();
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();

  protected get isTicked(): boolean {
    return CoreUtils.isTrueOrOne(this.field().value);
  }
}
