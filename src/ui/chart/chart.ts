import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  OnChanges,
  OnDestroy,
  signal,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

import { CoreFilterHelper } from '@/services/text/filter';
import { CoreUtils } from '@/services/util/utils';
import { onByDefault } from '../flag-input';
import type { ChartType, DrawnChart } from './draw-chart';

/** Numbers as a drawing, and in words in the list below it. */
@Component({
  selector: 'core-chart',
  templateUrl: './chart.html',
  styleUrl: './chart.scss',
  imports: [IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreChartComponent implements OnChanges, OnDestroy {
  static readonly backgroundColors = [
    'rgba(0,100,210, 0.6)',
    'rgba(203,61,77, 0.6)',
    'rgba(0,121,130, 0.6)',
    'rgba(249,128,18, 0.6)',
    'rgba(94,129,0, 0.6)',
    'rgba(251,173,26, 0.6)',
  ];

  readonly data = input<number[]>([]);
  readonly labels = input<string[]>([]);
  readonly type = input<ChartType | null>('pie');
  /** False: no list below the drawing. */
  readonly legend = input<unknown>(true);
  readonly height = input(300, { transform: (value: unknown) => Number(value) || 300 });

  // Where the labels belong, for their filters.
  readonly filter = input(true, { transform: onByDefault });
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();
  readonly wsNotFiltered = input(false, { transform: booleanAttribute });

  protected readonly entries = signal<{ label: string; value: number; color: string }[]>([]);

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private chart?: DrawnChart;
  private drawing = 0;
  /** What the drawing shows. Pages that read again often find the same. */
  private drawn = '';

  /** Whether there is nothing to draw: the list says all. */
  protected get isEmpty(): boolean {
    return this.data().every((value) => !value);
  }

  async ngOnChanges(): Promise<void> {
    const drawing = ++this.drawing;
    const colors = CoreChartComponent.backgroundColors;
    const labels = await Promise.all(this.labels().map((label) => this.format(label)));
    const { drawChart } = await import('./draw-chart');
    if (drawing !== this.drawing) {
      return;
    }

    const entries = this.data().map((value, index) => ({
      label: labels[index] ?? '',
      value,
      color: colors[index % colors.length],
    }));
    const drawn = JSON.stringify([this.type(), entries]);
    if (drawn === this.drawn) {
      return;
    }
    this.drawn = drawn;
    this.entries.set(entries);
    this.chart?.destroy();
    this.chart = drawChart(this.canvas().nativeElement, this.type() ?? 'pie', entries);
  }

  ngOnDestroy(): void {
    this.drawing++;
    this.chart?.destroy();
  }

  private async format(label: string): Promise<string> {
    const { text } = await CoreUtils.ignoreErrors(
      CoreFilterHelper.getFiltersAndFormatText(
        label,
        this.contextLevel() ?? 'module',
        this.contextInstanceId() ?? 0,
        {
          clean: true,
          singleLine: true,
          filter: this.filter(),
          courseId: this.courseId(),
          wsNotFiltered: this.wsNotFiltered(),
        },
      ),
      { text: label },
    );

    return text;
  }
}
