import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreNotSentComponent } from './not-sent';

interface WaitingWork {
  problem?: string | null;
  isBeingSent?: boolean;
}

/** What the site doesn't know yet of an item; nothing when it has the item as it is shown. */
export interface CoreItemOnDevice {
  unsent?: WaitingWork;
  deletion?: WaitingWork;
}

/** Marks an item that waits to be sent or deleted, or of which the site has refused that. */
@Component({
  selector: 'core-item-state',
  template: `
    @if (of().deletion; as deletion) {
      <core-not-sent text="core.deletedoffline" [of]="deletion" />
    } @else if (of().unsent; as unsent) {
      <core-not-sent [of]="unsent" />
    }
  `,
  // Among remarks, it would leave its dot.
  host: { '[hidden]': '!of().deletion && !of().unsent' },
  imports: [CoreNotSentComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreItemStateComponent {
  readonly of = input.required<CoreItemOnDevice>();
}
