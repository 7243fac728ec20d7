import { NgTemplateOutlet } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChild,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  TemplateRef,
  viewChildren,
} from '@angular/core';

import { CoreWait } from '@/services/util/wait';

const PART_LENGTH = 25;

/**
 * Rows of which there may be thousands, all known at once. They are drawn when somebody gets near, since all together would
 * keep a phone busy for long. The list has its whole height from the start, and keeps people's place.
 *
 *     <core-long-list [items]="people" [rowHeight]="80">
 *       <ng-template let-person><ion-item>…</ion-item></ng-template>
 *     </core-long-list>
 */
@Component({
  selector: 'core-long-list',
  template: `
    @for (part of parts(); track part[0].id) {
      @if (isDrawn(part)) {
        @for (item of part; track item.id) {
          <ng-container
            [ngTemplateOutlet]="row()"
            [ngTemplateOutletContext]="{ $implicit: item }"
          />
        }
      } @else {
        <div
          #gap
          [attr.data-first]="part[0].id"
          [style.height.px]="part.length * rowHeight()"
        ></div>
      }
    }
  `,
  styles: ':host { display: block }',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLongListComponent {
  readonly items = input.required<{ id: number }[]>();
  /** About how high a row is, in pixels. */
  readonly rowHeight = input.required<number>();
  /** What is open beside the list: its row comes into sight. It has to be marked by `aria-current`. */
  readonly shownId = input<number>();

  protected readonly row = contentChild.required(TemplateRef);
  protected readonly parts = computed(() => {
    const items = this.items();

    return Array.from({ length: Math.ceil(items.length / PART_LENGTH) }, (_, at) =>
      items.slice(at * PART_LENGTH, (at + 1) * PART_LENGTH),
    );
  });
  private readonly gaps = viewChildren<ElementRef<HTMLElement>>('gap');
  /** With whom the parts begin that somebody has come near to. */
  private readonly reached = signal<ReadonlySet<number>>(new Set());
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const observer = new IntersectionObserver((entries) => this.draw(entries), {
      scrollMargin: '800px',
    });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    effect(() => {
      observer.disconnect();
      this.gaps().forEach(({ nativeElement }) => observer.observe(nativeElement));
    });
    effect(() => {
      if (this.shownId() !== undefined) {
        void this.showRow();
      }
    });
  }

  protected isDrawn(part: { id: number }[]): boolean {
    return (
      part === this.parts()[0] ||
      this.reached().has(part[0].id) ||
      part.some(({ id }) => id === this.shownId())
    );
  }

  private draw(entries: IntersectionObserverEntry[]): void {
    const near = entries
      .filter(({ isIntersecting }) => isIntersecting)
      .map(({ target }) => Number((target as HTMLElement).dataset['first']));
    if (near.length) {
      this.reached.update((former) => new Set([...former, ...near]));
    }
  }

  private async showRow(): Promise<void> {
    const findRow = () => this.element.querySelector('[aria-current]');
    await CoreWait.waitFor(() => !!findRow(), { timeout: 2000 });
    findRow()?.scrollIntoView({ block: 'nearest' });
  }
}
