import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  output,
  signal,
  ViewEncapsulation,
} from '@angular/core';

import { CoreSkeletonComponent } from '@/ui/loading/skeleton';
import { CoreSafeTemplateComponent } from '@/ui/safe-template/safe-template';
import type { AddonModDataRecord } from '../data.contract';
import type { AddonModDataShownEntry } from '../shown-entry';
import type { AddonModDataAction } from './action';
import { type AddonModDataAct, layOutEntry, layOutList } from './lay-out';

export interface AddonModDataActionEvent {
  action: AddonModDataAction;
  entry: AddonModDataShownEntry;
}

/** Entries in the layout of their teacher: several as a list, or one by itself. */
@Component({
  selector: 'addon-mod-data-entries',
  template: `
    <core-safe-template
      component="mod_data"
      [text]="layout().text"
      [parts]="layout().parts"
      [css]="database().csstemplate"
      [componentId]="database().cmid"
      (afterRender)="isDrawn.set(true)"
    />
    @if (!isDrawn()) {
      <core-skeleton shape="list" />
    }
  `,
  styleUrls: ['./site-layout.scss', './entries.scss'],
  imports: [CoreSafeTemplateComponent, CoreSkeletonComponent],
  // The layout comes from the site.
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'classes()', '[class.is-coming]': '!isDrawn()' },
})
export class AddonModDataEntriesComponent {
  readonly database = input.required<AddonModDataRecord>();
  readonly entries = input.required<AddonModDataShownEntry[]>();
  /** Whether it shows one entry by itself. */
  readonly isSingle = input(false, { transform: booleanAttribute });

  readonly action = output<AddonModDataActionEvent>();

  protected readonly isDrawn = signal(false);
  protected readonly classes = computed(() => {
    const kind = this.isSingle() ? 'entry' : 'entries';

    return `addon-data-contents addon-data-${kind} addon-data-entries-${this.database().id}`;
  });
  protected readonly layout = computed(() => {
    const { database, entries } = this.shown();

    return this.isSingle()
      ? layOutEntry(database, entries[0], this.act)
      : layOutList(database, entries, this.act);
  });

  /** What was read again is shown again only when it has changed: people may be reading it. */
  private readonly shown = computed(
    () => ({ database: this.database(), entries: this.entries() }),
    { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
  );
  private readonly act: AddonModDataAct = (action, entry) => this.action.emit({ action, entry });
}
