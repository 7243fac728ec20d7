import { booleanAttribute, ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreConstants } from '@/services/constants';
import { CoreContextMenuComponent } from '../context-menu/context-menu';
import { CoreContextMenuItemDirective } from '../context-menu/context-menu-item';

const { ICON_LOADING, ICON_REFRESH, ICON_SYNC } = CoreConstants;

/**
 * The menu of a screen with things that people write: it reads them anew, or first sends what waits. Beside a
 * `core-context-menu`, its entries stand in that menu.
 */
@Component({
  selector: 'core-refresh-menu',
  template: `
    <core-context-menu>
      <core-context-menu-item
        [priority]="550"
        [content]="'core.refresh' | translate"
        [iconAction]="isBusy() ? icons.ICON_LOADING : icons.ICON_REFRESH"
        [hidden]="!isLoaded() || hasUnsent() || onlySends()"
        (action)="run(false)"
      />
      <core-context-menu-item
        [priority]="550"
        [content]="'core.settings.synchronizenow' | translate"
        [iconAction]="isBusy() ? icons.ICON_LOADING : icons.ICON_SYNC"
        [closeOnClick]="false"
        [hidden]="!isLoaded() || !hasUnsent() || !isOnline()"
        (action)="run(true, $event)"
      />
    </core-context-menu>
  `,
  imports: [CoreContextMenuComponent, CoreContextMenuItemDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreRefreshMenuComponent {
  readonly isLoaded = input.required<boolean>();
  /** Whether something waits to be sent. */
  readonly hasUnsent = input.required<boolean>();
  /** Sends what waits, and reads everything anew. Shows why that fails when somebody has asked to send. */
  readonly refresh = input.required<(showErrors: boolean) => Promise<unknown>>();
  /** Leaves reading anew to the screen. */
  readonly onlySends = input(false, { transform: booleanAttribute });

  protected readonly isBusy = signal(false);
  protected readonly isOnline = CoreNetwork.online;
  protected readonly icons = { ICON_LOADING, ICON_REFRESH, ICON_SYNC };

  protected async run(showErrors: boolean, closeMenu?: () => void): Promise<void> {
    this.isBusy.set(true);
    await this.refresh()(showErrors);
    this.isBusy.set(false);
    closeMenu?.();
  }
}
