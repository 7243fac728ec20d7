/*
 * Puts one button into a header, however many menus are declared there. Each menu registers in a
 * list kept per header; the first of that list shows the entries of all, and the others show
 * nothing. As this is derived from signals, the button and an open popover follow when menus or
 * entries come and go.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChildren,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreNavBarButtonsComponent } from '../navbar-buttons/navbar-buttons';
import { CoreContextMenuItemDirective } from './context-menu-item';

/**
 * The keys are weak, so a header that has left the page can be collected along with its list.
 */
const menusByHeader = new WeakMap<Element, WritableSignal<CoreContextMenuComponent[]>>();

/**
 * The menu of further actions in a screen's header, with `core-context-menu-item`s inside. When pieces of the screen bring
 * menus of their own in `core-navbar-buttons`, all of them show as one. Without entries there is no button.
 */
@Component({
  selector: 'core-context-menu',
  template: `
    @if (hasShownItems()) {
      <ion-button
        fill="clear"
        aria-haspopup="menu"
        [attr.aria-label]="'core.options' | translate"
        (click)="open($event)"
      >
        <ion-icon slot="icon-only" name="fas-ellipsis-vertical" aria-hidden="true" />
      </ion-button>
    }
  `,
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreContextMenuComponent {
  private readonly ownItems = contentChildren(CoreContextMenuItemDirective, { descendants: true });

  private readonly holder = inject(CoreNavBarButtonsComponent, { optional: true });
  private readonly ownHeader = signal<Element | undefined>(undefined);
  private readonly header = computed(() => (this.holder ? this.holder.header() : this.ownHeader()));

  /**
   * A menu without a header counts as the only one, and would go on listing its entries after its
   * destruction. This empties `items`, which also dismisses a popover still open.
   */
  private readonly isGone = signal(false);

  /** Those of all menus in the header for its first menu, and none for the others. */
  protected readonly items = computed(() => {
    const header = this.header();
    const menus = header ? menusIn(header)() : [this];

    // If menu A registered first with priorities 10 and 5, and menu B has 7, A lists 10, 7, 5 and
    // B nothing. Equal priorities keep the order in which the menus registered.
    return menus[0] === this && !this.isGone()
      ? menus.flatMap((menu) => menu.ownItems()).sort((a, b) => b.priority() - a.priority())
      : [];
  });
  protected readonly hasShownItems = computed(() => this.items().some((item) => !item.hidden()));

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => this.ownHeader.set(element.closest('ion-toolbar') ?? undefined));
    inject(DestroyRef).onDestroy(() => this.isGone.set(true));

    effect((onCleanup) => {
      const header = this.header();
      if (header) {
        const menus = menusIn(header);
        // The list is replaced, not changed in place, as a signal given the same array would
        // notify nobody. The effect must follow the header alone: if it tracked the list, its own
        // write would start it again.
        untracked(() => menus.update((others) => [...others, this]));
        // Runs when the header changes, too, so that a menu is never left in its former list. If
        // it was the first, the next one takes over the button.
        onCleanup(() => menus.update((all) => all.filter((menu) => menu !== this)));
      }
    });
  }

  protected async open(event: Event): Promise<void> {
    const { CoreContextMenuPopoverComponent } = await import('./context-menu-popover');
    const item = await CorePopovers.open<CoreContextMenuItemDirective>({
      component: CoreContextMenuPopoverComponent,
      componentProps: { items: this.items },
      event,
      waitForDismissCompleted: true,
    });
    item?.onClosed.emit();
  }
}

/**
 * The computed entries and the effect must share one signal per header, so whichever asks first
 * creates it for both.
 */
function menusIn(header: Element): WritableSignal<CoreContextMenuComponent[]> {
  const menus = menusByHeader.get(header) ?? signal<CoreContextMenuComponent[]>([]);
  menusByHeader.set(header, menus);

  return menus;
}
