import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import type { AddonModAssignKind, AddonModAssignRecord } from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../assign-service';
import {
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
  type AssignContent,
} from './kinds';

/** Shows what somebody gave of one kind. Buttons inside stand beside its name. */
@Component({
  selector: 'addon-mod-assign-content',
  template: `
    <div class="heading">
      <h3>{{ plugin().name }}</h3>
      @if (isUnsent()) {
        <core-not-sent [problem]="problem()" [isBeingSent]="isBeingSent()" />
      }
      <ng-content />
    </div>
    @if (ownComponent(); as component) {
      <core-dynamic-component
        [component]="component"
        [data]="{ plugin: plugin(), content: content() }"
      />
    } @else {
      @if (content()?.text; as text) {
        <core-format-text
          [text]="text"
          [component]="component"
          [componentId]="assign().cmid"
          contextLevel="module"
          [contextInstanceId]="assign().cmid"
          [courseId]="assign().course"
        />
      }
      @if (content()?.files?.length) {
        <core-files
          [files]="content()!.files"
          [component]="component"
          [componentId]="assign().cmid"
        />
      }
      @if (!content()?.text && !content()?.files?.length) {
        <p class="text-quiet">{{ 'addon.mod_assign.nothingyet' | translate }}</p>
      }
    }
  `,
  styleUrl: './content.scss',
  imports: [
    CoreDynamicComponent,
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

  protected readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  protected readonly ownComponent = computed(() => {
    const { type } = this.plugin();
    const kind =
      AddonModAssignSubmissionDelegate.getKind(type) ??
      AddonModAssignFeedbackDelegate.getKind(type);

    return kind?.getComponent?.();
  });
}
