import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  contentChild,
  ElementRef,
  inject,
  Injector,
  input,
  OnChanges,
  OnDestroy,
  TemplateRef,
  viewChild,
} from '@angular/core';
import Swiper from 'swiper';

import { UiZone } from '@/platform/ui-zone';
import type { CoreSlidesItemsManager } from '@/services/lists/slides-items-manager';
import { findPageScroll } from '../loading/page-scroll';

export interface CoreSwipeSlidesOptions {
  /** "top" scrolls the page up when another slide is shown. */
  scrollOnChange?: 'top' | 'none';
}

/**
 * Shows the items of a manager as slides, each drawn with the template inside:
 * `<core-swipe-slides [manager]="days"><ng-template let-item="item" let-active="active">...</ng-template></core-swipe-slides>`.
 * Only the slide shown and its neighbours exist.
 */
@Component({
  selector: 'core-swipe-slides',
  templateUrl: './swipe-slides.html',
  styleUrl: './swipe-slides.scss',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSwipeSlidesComponent<Item extends object> implements OnChanges, OnDestroy {
  readonly manager = input<CoreSlidesItemsManager<Item>>();
  readonly options = input<CoreSwipeSlidesOptions>({});

  protected readonly template = contentChild.required(TemplateRef);
  protected shownItems: Item[] = [];

  private readonly slides = viewChild.required<ElementRef<HTMLElement>>('slides');
  private readonly injector = inject(Injector);
  private swiper?: Swiper;
  private size?: ResizeObserver;
  private isSliding = false;
  private stopListening?: () => void;
  /** Slides know only the direction in which they were made. */
  private readonly direction = new MutationObserver(() => {
    this.swiper?.changeLanguageDirection(document.dir === 'rtl' ? 'rtl' : 'ltr');
    this.place();
  });

  constructor() {
    this.direction.observe(document.documentElement, { attributeFilter: ['dir'] });
  }

  protected get selectedItem(): Item | undefined {
    return this.manager()?.getSelectedItem();
  }

  ngOnChanges(): void {
    this.stopListening?.();
    this.stopListening = this.manager()?.addListener({
      onSelectedItemUpdated: () => this.onSelected(),
    });
    this.draw();
  }

  ngOnDestroy(): void {
    this.direction.disconnect();
    this.size?.disconnect();
    this.stopListening?.();
    this.swiper?.destroy(true, false);
  }

  slideNext(): void {
    this.slideBy(1);
  }

  slidePrev(): void {
    this.slideBy(-1);
  }

  /** Shows an item of the source, near or far. Any record with its id will do. */
  slideToItem(wanted: Partial<Item>): void {
    const manager = this.manager();
    const item = manager?.getSource().getWantedItem(wanted);
    if (!manager || !item || item === this.selectedItem) {
      return;
    }

    const index = this.shownItems.indexOf(item);
    if (index < 0) {
      manager.setSelectedItem(item);
    } else {
      this.swiper?.slideTo(index);
    }
  }

  /** Measures anew, after it was hidden. */
  updateSlidesComponent(): void {
    this.swiper?.update();
  }

  protected idOf(item: Item): string | number {
    return this.manager()!.getSource().getItemId(item);
  }

  /** Quick taps may ask for the next slide before the last one has arrived. */
  private slideBy(step: 1 | -1): void {
    const selected = this.selectedItem;
    const item = selected && this.manager()?.getSource().getNeighbour(selected, step);
    if (item) {
      this.slideToItem(item);
    }
  }

  private async onSelected(): Promise<void> {
    if (!this.isSliding) {
      this.draw();
    }
    if (this.options().scrollOnChange === 'top') {
      (await findPageScroll(this.slides().nativeElement))?.scrollTo({ top: 0 });
    }
  }

  /** Draws the item shown between its neighbours. */
  private draw(): void {
    const source = this.manager()?.getSource();
    const selected = this.selectedItem;
    this.shownItems =
      source && selected
        ? [source.getNeighbour(selected, -1), selected, source.getNeighbour(selected, 1)].filter(
            (item) => !!item,
          )
        : [];
    afterNextRender(() => this.place(), { injector: this.injector });
  }

  /** Puts the item shown into view, before anybody sees that the slides have moved. */
  private place(): void {
    this.swiper ??= this.makeSwiper();
    this.size ??= this.watchSize(this.swiper);
    this.swiper.update();
    this.swiper.slideTo(this.shownItems.indexOf(this.selectedItem!), 0, false);
  }

  /** Slides that were hidden, or get another width, are in place before anybody sees them. */
  private watchSize(swiper: Swiper): ResizeObserver {
    const observer = new ResizeObserver(() => {
      if (swiper.el.clientWidth !== swiper.width) {
        this.place();
      }
    });
    observer.observe(swiper.el);

    return observer;
  }

  private makeSwiper(): Swiper {
    // A moving finger is no reason to check every screen.
    return UiZone.zone.runOutsideAngular(
      () =>
        new Swiper(this.slides().nativeElement, {
          // It would follow one frame too late.
          resizeObserver: false,
          // With a mouse, people mark text.
          simulateTouch: false,
          on: {
            slideChange: ({ activeIndex }) => UiZone.run(() => this.onSlide(activeIndex)),
            transitionEnd: () => UiZone.run(() => this.onSlideEnd()),
          },
        }),
    );
  }

  private onSlide(index: number): void {
    const item = this.shownItems[index];
    if (item && item !== this.selectedItem) {
      this.isSliding = true;
      this.manager()?.setSelectedItem(item);
    }
  }

  private onSlideEnd(): void {
    if (this.isSliding) {
      this.isSliding = false;
      this.draw();
    }
  }
}
