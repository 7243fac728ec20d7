import { ChangeDetectionStrategy, Component, input, model, OnChanges, signal } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreGroupInfo } from '@/services/course/groups';
import type { CoreGroup } from '@/services/course/groups.contract';
import { CoreFilterHelper } from '@/services/text/filter';

/** Chooses whose work an activity shows. Nothing to see where groups aren't kept apart. */
@Component({
  selector: 'core-group-selector',
  template: `
    @if (groups().length) {
      <ion-select
        fill="outline"
        interface="popover"
        labelPlacement="stacked"
        [interfaceOptions]="{ alignment: 'start', arrow: false }"
        [label]="
          (groupInfo()?.separateGroups ? 'core.groupsseparate' : 'core.groupsvisible') | translate
        "
        [value]="selected()"
        (ionChange)="selected.set($event.detail.value)"
      >
        @for (group of groups(); track group.id) {
          <ion-select-option [value]="group.id">{{ group.name }}</ion-select-option>
        }
      </ion-select>
    }
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-2) var(--row-inset);
    }
    :host(:empty) {
      display: none;
    }
  `,
  imports: [IonSelect, IonSelectOption, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreGroupSelectorComponent implements OnChanges {
  readonly groupInfo = input<CoreGroupInfo>();
  /** The id of the group: `[(selected)]="groupId"`. */
  readonly selected = model<number>();
  readonly courseId = input<number>();

  protected readonly groups = signal<CoreGroup[]>([]);

  async ngOnChanges(): Promise<void> {
    const info = this.groupInfo();
    const groups = info?.separateGroups || info?.visibleGroups ? info.groups : [];
    const options = { clean: true, singleLine: true };
    const named = await Promise.all(
      groups.map(async ({ id, name }) => ({
        id,
        name: (
          await CoreFilterHelper.getFiltersAndFormatText(
            name,
            'course',
            this.courseId() ?? 0,
            options,
          )
        ).text,
      })),
    );
    if (info === this.groupInfo()) {
      this.groups.set(named);
    }
  }
}
