import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModWorkshopTask } from '../workshop.contract';

const STATES: Record<string, { icon: string; color?: string; text: string }> = {
  null: { icon: 'far-circle', text: 'tasktodo' },
  '': { icon: 'fas-circle-xmark', color: 'danger', text: 'taskfail' },
  info: { icon: 'fas-circle-info', color: 'info', text: 'taskinfo' },
  '1': { icon: 'fas-circle-check', color: 'success', text: 'taskdone' },
  unsent: { icon: 'fas-clock', color: 'warning', text: 'tasknotsent' },
};

/** The content of an item: a task, and whether it is done. */
@Component({
  selector: 'addon-mod-workshop-task',
  template: `
    @if (state(); as state) {
      <ion-icon
        role="img"
        [name]="state.icon"
        [color]="state.color"
        [attr.aria-label]="'addon.mod_workshop.' + state.text | translate"
      />
    }
    <div>
      <h3>{{ task().title }}</h3>
      @if (task().details; as details) {
        <core-format-text [text]="details" [filter]="false" />
      }
    </div>
    @if (task().link && task().code !== 'submit') {
      <ion-icon class="leads-out" name="fas-up-right-from-square" aria-hidden="true" />
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: flex-start;
      gap: var(--space-3);
      width: 100%;
      padding-block: var(--space-2);
    }
    div {
      flex: 1;
      min-width: 0;
    }
    h3 {
      font-weight: normal;
    }
    core-format-text {
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    ion-icon {
      flex: none;
      font-size: 1.25rem;
    }
    .leads-out {
      color: var(--text-quiet);
      font-size: 1rem;
    }
  `,
  imports: [CoreFormatTextComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopTaskComponent {
  readonly task = input.required<AddonModWorkshopTask>();

  protected readonly state = computed(() => {
    const { completed } = this.task();

    return completed === undefined ? undefined : STATES[String(completed)];
  });
}
