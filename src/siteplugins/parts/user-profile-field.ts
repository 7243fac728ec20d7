import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreUserDetailComponent } from '@/users/components/user-detail';
import { CoreCompileHtmlComponent } from '../compile/compile-html';
import { CoreSitePluginsPartComponent } from './part';

/** A field of a profile whose answer a plug-in draws. Nobody signs up with one: without an account there are no plug-ins. */
@Component({
  selector: 'core-site-plugins-user-profile-field',
  template: `
    <core-user-detail>
      <core-format-text label [text]="field().name" wsNotFiltered />
      <core-compile-html
        [text]="content"
        [jsData]="jsData"
        [failure]="failure"
        (created)="componentCreated($event)"
      />
    </core-user-detail>
  `,
  imports: [CoreCompileHtmlComponent, CoreFormatTextComponent, CoreUserDetailComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsUserProfileFieldComponent extends CoreSitePluginsPartComponent {
  readonly field = input.required<NonNullable<CoreUserProfileRecord['customfields']>[number]>();
  /** Plug-ins may say it. It does nothing. */
  readonly contextLevel = input<string>();
  /** Plug-ins may say it. It does nothing. */
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();

  protected getHandlerName(): string {
    return CoreUserProfileFieldDelegate.getHandlerName(this.field().type);
  }
}
