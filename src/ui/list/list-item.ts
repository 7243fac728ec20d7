import { Directive, inject, InjectionToken, input } from '@angular/core';

import type { CorePagedListManager } from '@/services/lists/paged-list-manager';

/** What shows a list, for the rows that stand inside it. */
export const CORE_SHOWN_LIST = new InjectionToken<{ list(): CorePagedListManager }>('shown list');

/** On the row of an item, inside its list: a tap opens the item, and the one that is shown is marked. */
@Directive({
  selector: 'ion-item[coreListItem]',
  host: {
    '[attr.aria-current]': 'list().getItemAriaCurrent(item())',
    '(click)': 'list().select(item())',
  },
})
export class CoreListItemDirective {
  readonly item = input.required<object>({ alias: 'coreListItem' });

  private readonly shown = inject(CORE_SHOWN_LIST);

  protected list(): CorePagedListManager {
    return this.shown.list();
  }
}
