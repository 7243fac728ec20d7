import {
  ComponentRef,
  Directive,
  ElementRef,
  inject,
  input,
  OnDestroy,
  OnInit,
  ViewContainerRef,
} from '@angular/core';

import { CoreCollapsibleToggleComponent } from './toggle';

const DEFAULT_HEIGHT = 120;
/** Content that is only a little longer is shown whole: the button would take the same room. */
const TOGGLE_HEIGHT = 44;

/** Shows the beginning of a long content, and a button for the rest: `<core-format-text [collapsible-item]="64">`. */
@Directive({
  selector: '[collapsible-item]',
  host: { '[style.--core-collapsed-height.px]': 'height + toggleHeight' },
})
export class CoreCollapsibleItemDirective implements OnInit, OnDestroy {
  /** How much of it shows, in pixels. */
  readonly collapsedHeight = input<number | string | undefined>(undefined, {
    alias: 'collapsible-item',
  });

  protected readonly toggleHeight = TOGGLE_HEIGHT;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly views = inject(ViewContainerRef);
  private readonly sizes = new ResizeObserver(() => this.updateAndMeasureLater());
  private readonly contents = new MutationObserver(() => this.update());
  private toggle?: ComponentRef<CoreCollapsibleToggleComponent>;
  private isExpanded = false;
  private nextMeasure?: number;

  protected get height(): number {
    return Number(this.collapsedHeight()) || DEFAULT_HEIGHT;
  }

  ngOnInit(): void {
    this.sizes.observe(this.element);
    this.contents.observe(this.element, { childList: true });
    // Pictures arrive later.
    this.element.addEventListener('load', () => this.update(), { capture: true });
    // Whoever moves on with the keyboard sees where they are.
    this.element.addEventListener('focusin', ({ target }) => {
      if (!this.toggle?.location.nativeElement.contains(target)) {
        this.expand(true);
      }
    });
  }

  ngOnDestroy(): void {
    this.sizes.disconnect();
    cancelAnimationFrame(this.nextMeasure ?? 0);
    this.contents.disconnect();
  }

  /** Before anybody sees the whole. Browsers report an error when sizes change while they are being told. */
  private updateAndMeasureLater(): void {
    const { offsetHeight } = this.element;
    this.update();
    if (this.element.offsetHeight !== offsetHeight) {
      this.sizes.disconnect();
      this.nextMeasure = requestAnimationFrame(() => this.sizes.observe(this.element));
    }
  }

  private update(): void {
    const toggleRoom = this.toggle && this.isExpanded ? TOGGLE_HEIGHT : 0;
    const isLong = this.element.scrollHeight - toggleRoom > this.height + TOGGLE_HEIGHT;

    if (isLong) {
      this.toggle ??= this.createToggle();
      const button: HTMLElement = this.toggle.location.nativeElement;
      if (button !== this.element.lastChild) {
        // The content was replaced.
        this.element.append(button);
      }
    } else {
      this.toggle?.destroy();
      this.toggle = undefined;
    }
    this.element.classList.toggle('core-collapsed', isLong && !this.isExpanded);
  }

  private createToggle(): ComponentRef<CoreCollapsibleToggleComponent> {
    const toggle = this.views.createComponent(CoreCollapsibleToggleComponent);
    toggle.setInput('isExpanded', this.isExpanded);
    toggle.instance.toggled.subscribe(() => this.expand(!this.isExpanded));
    toggle.changeDetectorRef.detectChanges();

    return toggle;
  }

  private expand(isExpanded: boolean): void {
    if (this.toggle && isExpanded !== this.isExpanded) {
      this.isExpanded = isExpanded;
      this.toggle.setInput('isExpanded', isExpanded);
      this.update();
      if (!isExpanded) {
        // Else people would find themselves far below.
        this.element.scrollIntoView({ block: 'nearest' });
      }
    }
  }
}
