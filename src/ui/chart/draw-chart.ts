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
  // Asked for at every drawing: the page may have become dark.
  const color = () => style.getPropertyValue('--text-quiet');
  const isRound = type === 'pie' || type === 'doughnut';
  const ticks = { color, font: { family: style.fontFamily, size: 14 }, precision: 0 };
  // For light and dark pages.
  const lineLength = Math.max(
    4,
    Math.floor(canvas.parentElement!.offsetWidth / entries.length / 9),
  );
  const grid = { color: 'rgb(128 128 128 / 30%)' };

  const chart = new Chart<ChartType>(canvas, {
    type,
    data: {
      labels: entries.map(({ label }) => (isRound ? label : breakLines(label, lineLength))),
      datasets: [
        {
          data: entries.map(({ value }) => value),
          backgroundColor: entries.map(({ color }) => color),
          borderWidth: 0,
          spacing: isRound ? 1 : undefined,
        },
      ],
    },
    options: {
      maintainAspectRatio: false,
      animation: matchMedia('(prefers-reduced-motion: reduce)').matches ? false : { duration: 200 },
      scales: isRound
        ? {}
        : {
            x: { ticks: { ...ticks, autoSkip: false, maxRotation: 0 }, grid: { display: false } },
            y: { ticks, grid, beginAtZero: true },
          },
    },
  });
  const schemes = new MutationObserver(() => chart.update('none'));
  schemes.observe(document.documentElement, { attributeFilter: ['class'] });

  return {
    destroy: () => {
      schemes.disconnect();
      chart.destroy();
    },
  };
}

/** Names stand below narrow bars. */
function breakLines(label: string, length: number): string[] {
  return label.match(new RegExp(`\\S.{0,${length - 1}}(?=\\s|$)|\\S+`, 'g')) ?? [label];
}
