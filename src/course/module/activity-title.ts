import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';

/** The name of an activity above its page, with the icon that it has in the course: people see at once where they are. */
@Component({
  selector: 'core-activity-title',
  template: `
    @if (module(); as module) {
      <core-mod-icon
        class="core-icon-tile"
        [modicon]="module.handlerData?.icon || module.modicon"
        [modname]="module.modname"
        [componentId]="module.instance"
        [fallbackTranslation]="module.modplural"
        [purpose]="module.purpose ?? 'other'"
        [isBranded]="module.branded"
      />
    }
    <h1>
      <core-format-text [text]="name()" />
    </h1>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--space-3);
      padding: var(--space-4) var(--space-4) 0;
    }
    h1 {
      min-width: 0;
      overflow-wrap: anywhere;
    }
    // With large letters, the name needs all the room.
    @container page (max-width: 17rem) {
      :host {
        flex-wrap: wrap;
      }
    }
  `,
  imports: [CoreFormatTextComponent, CoreModIconComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'reading-width' },
})
export class CoreActivityTitleComponent {
  readonly module = input<CoreCourseModuleData>();
  readonly name = input<string>();
}
