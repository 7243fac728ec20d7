import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import type {
  AddonModAssignKind,
  AddonModAssignOwnData,
  AddonModAssignRecord,
} from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../assign-service';
import { type AssignContent, isGiven } from './kinds';
import { AddonModAssignOwnDataComponent } from './own-data';

/** Shows what somebody gave of one kind. Buttons inside stand beside its name. */
@Component({
  selector: 'addon-mod-assign-content',
  template: `
    <div class="heading">
      <h3>{{ plugin().name }}</h3>
      @if (isUnsent()) {
        <core-not-sent [of]="{ problem: problem(), isBeingSent: isBeingSent() }" />
      }
      <ng-content />
    </div>
    @if (content()?.data && (edit() || isGiven(content()))) {
      <addon-mod-assign-own-data
        [assign]="assign()"
        [plugin]="plugin()"
        [value]="content()!.data!"
        [isFeedback]="isFeedback()"
        [edit]="edit()"
        (valueChange)="dataChange.emit($event)"
      />
    } @else {
      @if (content()?.text; as text) {
        <core-format-text [text]="text" [component]="component" [componentId]="assign().cmid" />
      }
      @if (content()?.files?.length) {
        <core-files
          [files]="content()!.files"
          [component]="component"
          [componentId]="assign().cmid"
        />
      }
      @if (!isGiven(content())) {
        <p class="text-quiet">{{ 'addon.mod_assign.nothingyet' | translate }}</p>
      }
    }
  `,
  styleUrl: './content.scss',
  imports: [
    AddonModAssignOwnDataComponent,
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignContentComponent {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly plugin = input.required<AddonModAssignKind>();
  readonly content = input<AssignContent>();
  readonly isUnsent = input(false);
  readonly isBeingSent = input<boolean>();
  /** Why the site has refused it. */
  readonly problem = input<string | null>();
  readonly isFeedback = input(false);
  /** Whether a kind with data of its own is changed right here. */
  readonly edit = input(false);
  readonly dataChange = output<AddonModAssignOwnData>();

  protected readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  protected readonly isGiven = isGiven;
}
