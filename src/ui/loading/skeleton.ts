import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';

/** What will come: texts to read, rows of a list, activities under a heading, or courses with their search and filters. */
export type CoreSkeletonShape = 'text' | 'list' | 'activities' | 'courses';

/** The outlines of content that is still on its way. Whoever shows them tells screen readers that something loads. */
@Component({
  selector: 'core-skeleton',
  template: `
    @switch (shape()) {
      @case ('courses') {
        @if (titled()) {
          <i class="title"></i>
        }
        <div class="toolbar">
          <i class="field"></i>
          <i class="button"></i>
          <i class="button"></i>
          <i class="button"></i>
        </div>
        <div class="courses">
          @for (place of places.slice(0, 4); track place) {
            <div class="course"><i class="picture"></i><i></i><i class="short"></i></div>
          }
        </div>
      }
      @case ('text') {
        <i class="title"></i>
        @for (place of places; track place) {
          <i [class.short]="place % 4 === 3"></i>
        }
      }
      @default {
        @if (shape() === 'activities') {
          <i class="title"></i>
        }
        @for (place of places; track place) {
          <div class="row"><i class="icon"></i><i [class.short]="place % 2"></i></div>
        }
      }
    }
  `,
  styleUrl: './skeleton.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { 'aria-hidden': 'true', '[class]': 'shape()' },
})
export class CoreSkeletonComponent {
  readonly shape = input.required<CoreSkeletonShape>();
  /** Whether the heading over courses is on its way, too. */
  readonly titled = input(false, { transform: booleanAttribute });

  protected readonly places = [0, 1, 2, 3, 4, 5, 6, 7];
}
