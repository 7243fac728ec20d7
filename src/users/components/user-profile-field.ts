import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnInit,
  signal,
  type Type,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreEvents, listen } from '@/services/events/events';
import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserDetailComponent } from './user-detail';

/** A field that the site has added to its profiles, with what the person has answered. */
@Component({
  selector: 'core-user-profile-field',
  template: `
    @if (component(); as component) {
      <core-dynamic-component [component]="component" [data]="data" />
    } @else {
      <core-user-detail>
        <core-format-text label [text]="field().name" wsNotFiltered />
        @switch (field().type) {
          @case ('checkbox') {
            {{ (isTicked ? 'core.yes' : 'core.no') | translate }}
          }
          @case ('datetime') {
            @if (+field().value; as seconds) {
              {{ seconds * 1000 | coreFormatDate: 'strftimedatefullshort' }}
            }
          }
          @default {
            <core-format-text [text]="field().value" wsNotFiltered />
          }
        }
      </core-user-detail>
    }
  `,
  imports: [
    CoreDynamicComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreUserDetailComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserProfileFieldComponent implements OnInit {
  readonly field = input.required<NonNullable<CoreUserProfileRecord['customfields']>[number]>();
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();

  /** That of the field's kind, when it has one of its own. */
  protected readonly component = signal<Type<unknown> | undefined>(undefined);

  constructor() {
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.findComponent());
  }

  ngOnInit(): void {
    void this.findComponent();
  }

  private async findComponent(): Promise<void> {
    this.component.set(await CoreUserProfileFieldDelegate.getComponentFor(this.field().type));
  }

  protected get data(): object {
    return {
      field: this.field(),
      contextLevel: this.contextLevel(),
      contextInstanceId: this.contextInstanceId(),
      courseId: this.courseId(),
    };
  }

  protected get isTicked(): boolean {
    return CoreUtils.isTrueOrOne(this.field().value);
  }
}
