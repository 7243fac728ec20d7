import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { destroyAllPages } from '@/services/navigation/framework';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreInnerOutlet } from '../inner-outlet';

/**
 * A list beside the item chosen from it, on wide screens. The list is an `ion-content` inside this element, which takes
 * the place of the page's own; the item is the page of a child route. On phones the list stands alone, and its items are
 * pages of their own.
 */
@Component({
  selector: 'core-split-view',
  templateUrl: './split-view.html',
  styleUrl: './split-view.scss',
  imports: [IonRouterOutlet, CoreInnerOutlet, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class.is-wide]': 'isWide',
    '[class.has-item]': 'outletActivated',
    '[class.is-empty]': 'empty() && !outletActivated',
    '(keydown.enter)': 'chosenByKey = $event.target',
    '(keydown.escape)': 'returnToList($event)',
  },
})
export class CoreSplitViewComponent {
  /** Said beside the list until an item is chosen. */
  readonly placeholderText = input('core.chooseitem');
  /** Whether the list has nothing to choose. It then gets the whole width. */
  readonly empty = input(false, { transform: booleanAttribute });

  private readonly outlet = viewChild.required(IonRouterOutlet);
  private readonly item = viewChild.required<ElementRef<HTMLElement>>('item');

  /** Where somebody has pressed Enter. */
  protected chosenByKey?: EventTarget | null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly ownPath = CoreNavigator.getRouteFullPath(inject(ActivatedRoute));

  /** Whether it lies inside another split view, where there is no room for both. */
  readonly isNested = !!inject(CoreSplitViewComponent, { optional: true, skipSelf: true });

  /** Whether an item is shown. */
  get outletActivated(): boolean {
    return this.outlet().isActivated;
  }

  constructor() {
    // The page around it may have no reason of its own to be drawn anew.
    const changeDetector = inject(ChangeDetectorRef);
    CoreScreen.layoutObservable
      .pipe(takeUntilDestroyed())
      .subscribe(() => changeDetector.markForCheck());
    // An item that isn't shown any more would otherwise live on in the outlet, below the next one.
    CoreNavigator.pageChanges.pipe(takeUntilDestroyed()).subscribe((path) => {
      const outlet = this.outlet();
      if (!outlet.isActivated && (path === this.ownPath || CoreScreen.isMobile)) {
        void destroyAllPages(outlet);
      }
      this.arrangeLandmarks();
    });
  }

  get isWide(): boolean {
    return CoreScreen.isTablet && !this.isNested;
  }

  /** Leaves the item for its list. */
  async closeItem(): Promise<void> {
    await (this.isWide ? CoreNavigator.navigate(this.ownPath) : CoreNavigator.back());
  }

  /** Whether both can be seen. */
  protected get isBesideItem(): boolean {
    return this.isWide && this.outletActivated;
  }

  /** Whoever chooses with the keyboard goes on in the item, instead of through the rest of the list. */
  protected showItem(): void {
    this.arrangeLandmarks();
    const { nativeElement: item } = this.item();
    const focused = document.activeElement;
    if (this.isBesideItem && focused === this.chosenByKey && !item.contains(focused)) {
      item.tabIndex = -1;
      item.focus({ preventScroll: true });
      item.addEventListener('blur', () => item.removeAttribute('tabindex'), { once: true });
    }
    this.chosenByKey = undefined;
  }

  /** Escape leads back to what was chosen. */
  protected returnToList(event: Event): void {
    const isInItem = this.item().nativeElement.contains(event.target as Node);
    if (isInItem && this.isBesideItem && !event.defaultPrevented) {
      const chosen = this.element.querySelector<HTMLElement>('.list [aria-current=page]');
      void (chosen && CoreDomUtils.focusElement(chosen));
    }
  }

  /** The kit gives each page a banner and a main part. Of two pages side by side, the whole item is the main part. */
  protected arrangeLandmarks(): void {
    const contentRole = this.isBesideItem ? 'none' : 'main';
    this.element
      .querySelectorAll('ion-content')
      .forEach((content) => content.setAttribute('role', contentRole));
    this.element
      .querySelectorAll('ion-header, ion-footer')
      .forEach((bar) => bar.setAttribute('role', 'none'));
  }
}
