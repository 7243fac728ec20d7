import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PieController,
  PointElement,
  Tooltip,
} from 'chart.js';

export type ChartType = 'bar' | 'doughnut' | 'line' | 'pie';

/** Draws on a canvas until it is destroyed. */
export interface DrawnChart {
  destroy(): void;
}

Chart.register(
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  DoughnutController,
  LinearScale,
  LineController,
  LineElement,
  PieController,
  PointElement,
  Tooltip,
);

export function drawChart(
  canvas: HTMLCanvasElement,
  type: ChartType,
  entries: { label: string; value: number; color: string }[],
): DrawnChart {
  const style = getComputedStyle(canvas);
  const [text, line] = ['--text-quiet', '--line'].map((name) => style.getPropertyValue(name));
  const isRound = type === 'pie' || type === 'doughnut';
  const axis = { ticks: { color: text }, grid: { color: line } };

  return new Chart<ChartType>(canvas, {
    type,
    data: {
      labels: entries.map(({ label }) => label),
      datasets: [
        {
          data: entries.map(({ value }) => value),
          backgroundColor: entries.map(({ color }) => color),
          borderColor: style.getPropertyValue('--surface'),
        },
      ],
    },
    options: {
      maintainAspectRatio: false,
      animation: matchMedia('(prefers-reduced-motion: reduce)').matches ? false : { duration: 200 },
      font: { family: style.fontFamily, size: 14 },
      scales: isRound
        ? {}
        : { x: axis, y: { ...axis, beginAtZero: true, ticks: { color: text, precision: 0 } } },
    },
  });
}
