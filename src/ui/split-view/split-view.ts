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
import { focusForReading, isShown } from '@/services/navigation/focus-place';
import { destroyAllPages } from '@/services/navigation/framework';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreWait } from '@/services/util/wait';
import { CoreInnerOutlet } from '../inner-outlet';

/** The row of the item that is open. */
const SHOWN_ITEM = '[aria-current=page]';
/** For the heading of an item, in milliseconds. */
const LONGEST_WAIT = 10_000;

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
    '(focusout)': 'chosen = undefined',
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

  /** What had the focus when somebody chose with the keyboard, until it has another one. */
  protected chosen?: Element | null;

  /** The one shown, while another may still be on its way out. */
  private page?: HTMLElement;
  /** From where the focus went into the item: also what is no row, such as the button for a new one. */
  private opener?: HTMLElement;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly ownPath = CoreNavigator.getRouteFullPath(inject(ActivatedRoute));

  /** Whether it lies inside another split view, where there is no room for both. */
  readonly isNested = !!inject(CoreSplitViewComponent, { optional: true, skipSelf: true });

  /** Whether an item is shown. */
  get outletActivated(): boolean {
    return this.outlet().isActivated;
  }

  constructor() {
    // Before the row opens its item: afterwards, that counts as shown.
    this.element.addEventListener('click', (event) => this.noteChoice(event), true);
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
  private noteChoice({ detail, target }: MouseEvent): void {
    const element = target as Element;
    // Fingers and mice count their taps. Screen readers and the Enter key don't.
    if (detail || this.isInItem(element) || !document.activeElement?.contains(element)) {
      return;
    }
    if (this.isBesideItem && element.closest(SHOWN_ITEM)) {
      void this.enterItem();
    } else {
      this.chosen = document.activeElement;
    }
  }

  protected showItem(page: HTMLElement): void {
    this.page = page;
    this.arrangeLandmarks();
    if (this.isBesideItem && this.chosen && this.chosen === document.activeElement) {
      void this.enterItem();
    }
  }

  /** Escape leads back to what was chosen. What somebody has written stays. */
  protected returnToList(event: Event): void {
    const { isComposing } = event as KeyboardEvent;
    const target = event.target as HTMLInputElement;
    const isUsed =
      event.defaultPrevented || isComposing || (target.type === 'search' && target.value);
    const chosen = this.element.querySelector<HTMLElement>(`.list ${SHOWN_ITEM}`) ?? this.opener;
    if (this.isBesideItem && this.isInItem(target) && !isUsed && chosen) {
      void CoreDomUtils.focusElement(chosen);
    }
  }

  private async enterItem(): Promise<void> {
    this.opener = document.activeElement as HTMLElement;
    const item = this.item().nativeElement;
    focusForReading(this.findHeading() ?? item);
    // Some items know their name only once the site has answered.
    const isWaiting = () => document.activeElement === item;
    if (isWaiting()) {
      await CoreWait.waitFor(() => !isWaiting() || !!this.findHeading(), { timeout: LONGEST_WAIT });
      const heading = this.findHeading();
      if (heading && isWaiting()) {
        focusForReading(heading);
      }
    }
  }

  private findHeading(): HTMLElement | undefined {
    const headings = [...(this.page?.querySelectorAll<HTMLElement>('h1, h2') ?? [])].filter(
      isShown,
    );
    const titles = headings.filter((one) => one.matches('h1'));

    // Beside its list, an item may do without a header.
    return (titles.length ? titles : headings).find((one) => one.textContent.trim());
  }

  private isInItem(element: Element): boolean {
    return this.item().nativeElement.contains(element);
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
