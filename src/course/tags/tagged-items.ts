import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import type { TaggedItem } from './tag-areas';

/** Courses or activities with the same tag. */
@Component({
  selector: 'core-course-tagged-items',
  template: `
    @for (item of items; track item.url) {
      <ion-item button core-link capture [href]="item.url">
        <ion-label><core-format-text [text]="item.name" [filter]="false" /></ion-label>
      </ion-item>
    }
  `,
  imports: [CoreFormatTextComponent, CoreLinkDirective, IonItem, IonLabel],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseTaggedItemsComponent {
  @Input() items: TaggedItem[] = [];
}
