import { ChangeDetectionStrategy, Component } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { concat, delay, distinctUntilChanged, map, of, startWith, switchMap } from 'rxjs';

import { CoreNetwork } from '@/platform/network';

const BACK_ONLINE_MS = 3000;

/** Says below the page that there is no connection and, for a moment, that there is one again. */
@Component({
  selector: 'core-network-strip',
  template: `
    <p class="core-network-message" role="status">
      @if (state === 'offline') {
        <span class="core-offline-message">{{ 'core.youreoffline' | translate }}</span>
      } @else if (state === 'online') {
        <span class="core-online-message">{{ 'core.youreonline' | translate }}</span>
      }
    </p>
  `,
  styleUrl: './network-strip.scss',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreNetworkStripComponent {
  protected state?: 'offline' | 'online';

  constructor() {
    CoreNetwork.onChange()
      .pipe(
        startWith(undefined),
        map(() => CoreNetwork.isOnline()),
        distinctUntilChanged(),
        switchMap((isOnline, index) => {
          const nothing = of(undefined);
          if (!isOnline) {
            return of('offline' as const);
          }
          return index
            ? concat(of('online' as const), nothing.pipe(delay(BACK_ONLINE_MS)))
            : nothing;
        }),
        takeUntilDestroyed(),
      )
      .subscribe((state) => (this.state = state));
  }
}
