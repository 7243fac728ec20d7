import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** How far something has got, in per cent. Without a valid number the bar only says that work is going on. */
@Component({
  selector: 'core-progress-bar',
  templateUrl: './progress-bar.html',
  styleUrl: './progress-bar.scss',
  imports: [TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class]': 'colorClass()' },
})
export class CoreProgressBarComponent {
  readonly progress = input<number | string | null>();
  /** Shown beside the bar; the percentage when absent. */
  readonly text = input<string | null>();
  /** The key of what screen readers say before the text. */
  readonly a11yText = input<string | null>();
  /** The id of an element that says what makes progress. */
  readonly ariaDescribedBy = input<string | null>();
  /** "success", "danger" and so on. */
  readonly color = input<string | null>('');

  /** Nothing for a bar without an end. */
  protected readonly percentage = computed(() => {
    const progress = this.progress();
    const number = progress === null || progress === '' ? NaN : Number(progress);

    return number >= 0 ? Math.min(Math.floor(number), 100) : undefined;
  });
  protected readonly colorClass = computed(() =>
    this.color() ? `ion-color ion-color-${this.color()}` : '',
  );
}
