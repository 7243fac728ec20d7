import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonNote } from '@ionic/angular/ion-note';

import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';

/** The description of an activity, for site plug-ins that were written for it. Screens use `core-course-module-info`. */
@Component({
  selector: 'core-course-module-description',
  template: `
    @if (description(); as text) {
      <ion-card>
        <ion-item lines="none">
          <ion-label>
            <core-format-text
              collapsible-item
              [text]="text"
              [component]="component()"
              [componentId]="componentId()"
            />
          </ion-label>
        </ion-item>
        @if (note()) {
          <ion-item lines="none">
            <ion-note slot="end">{{ note() }}</ion-note>
          </ion-item>
        }
      </ion-card>
    }
  `,
  imports: [
    CoreCollapsibleItemDirective,
    CoreFormatTextComponent,
    IonCard,
    IonItem,
    IonLabel,
    IonNote,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'deprecated' },
})
export class CoreCourseModuleDescriptionComponent {
  readonly description = input<string | null>();
  readonly note = input<string | null>();
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Plug-ins may say it. It does nothing. */
  readonly contextLevel = input<string>();
  /** Plug-ins may say it. It does nothing. */
  readonly contextInstanceId = input<number>();
  /** Plug-ins may say it. It does nothing. */
  readonly courseId = input<number>();
  /** Changes nothing any more. */
  readonly showFull = input(false, { transform: booleanAttribute });
}
