import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChildren,
  effect,
  ElementRef,
  inject,
  input,
  OnDestroy,
  OnInit,
  output,
  signal,
  untracked,
} from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { InnerPages } from '../inner-pages';
import { CoreTabComponent } from './tab';
import { CoreTabRowComponent } from './tab-row';

/**
 * Tabs inside a page that need no addresses of their own; for others there is `core-tabs-outlet`. The first one is shown.
 * Header buttons of a tab come and go with it.
 */
@Component({
  selector: 'core-tabs',
  templateUrl: './tabs.html',
  styleUrl: './tabs.scss',
  imports: [CoreTabRowComponent, IonSpinner, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class.is-page-scrolling]': 'parentScrollable()',
    '[class.is-side-by-side]': 'sideBySide()',
  },
})
export class CoreTabsComponent implements OnInit, OnDestroy {
  /** Shows that the tabs are being loaded until this is true. */
  readonly hideUntil = input(false, { transform: booleanAttribute });
  /** Lets the tabs scroll with the page around them. Else they fill it, and each scrolls by itself. */
  readonly parentScrollable = input(false, { transform: booleanAttribute });
  /** Shows all tabs beside each other, below their titles. For pages that have room, with few tabs. */
  readonly sideBySide = input(false, { transform: booleanAttribute });
  /** Fires when another tab is shown. */
  readonly tabChange = output<CoreTabComponent>();

  protected readonly tabs = contentChildren(CoreTabComponent);
  protected readonly entries = computed(() =>
    this.tabs().map((tab) => ({
      page: tab.id(),
      title: tab.title(),
      class: tab.class(),
      icon: tab.icon(),
      badge: tab.badge(),
    })),
  );
  protected readonly selected = signal<CoreTabComponent | undefined>(undefined);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private pages?: InnerPages;

  constructor() {
    effect(() => {
      const tabs = this.tabs();
      if (this.hideUntil() && !tabs.includes(this.selected()!)) {
        untracked(() => this.show(tabs[0]));
      }
    });
    effect(() => {
      const [tabs, areAllShown] = [this.tabs(), this.sideBySide()];
      untracked(() => {
        const others = tabs.filter((tab) => tab !== this.selected());
        others
          .filter((tab) => tab.isSelected() !== areAllShown)
          .forEach((tab) => tab.show(areAllShown));
      });
    });
  }

  ngOnInit(): void {
    this.pages = new InnerPages(this.element, () => this.selected()?.element);
  }

  ngOnDestroy(): void {
    this.pages?.stop();
  }

  /** Shows the tab with this id. */
  selectTab(id: string): void {
    const tab = this.tabs().find((other) => other.id() === id);
    if (tab && tab !== this.selected()) {
      this.show(tab);
    }
  }

  private show(tab: CoreTabComponent | undefined): void {
    const former = this.selected();
    this.pages?.leave(former?.element);
    former?.show(this.sideBySide());
    this.selected.set(tab);
    if (tab) {
      tab.show(true);
      this.pages?.enter(tab.element);
      this.tabChange.emit(tab);
    }
  }
}
