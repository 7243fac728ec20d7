import { EARLIEST_DAY } from './timeline';

/** Which events are shown: those from the start of one day to the start of another, counted from today. */
export interface AddonBlockTimelineFilter {
  /** Kept as the person's choice. */
  value: string;
  /** The key of its name. */
  name: string;
  from: number;
  /** No end when absent. */
  to?: number;
  /** Only what is past its time. */
  isOverdue?: boolean;
}

const nextDays = (value: string, to: number): AddonBlockTimelineFilter => ({
  value,
  name: `addon.block_timeline.${value}`,
  from: 0,
  to,
});

export const STATUS_FILTERS: AddonBlockTimelineFilter[] = [
  { value: 'all', name: 'core.all', from: EARLIEST_DAY },
  {
    value: 'overdue',
    name: 'addon.block_timeline.overdue',
    from: EARLIEST_DAY,
    to: 1,
    isOverdue: true,
  },
];

export const DATE_FILTERS: AddonBlockTimelineFilter[] = [
  nextDays('next7days', 7),
  nextDays('next30days', 30),
  nextDays('next3months', 90),
  nextDays('next6months', 180),
];

export const DEFAULT_FILTER = 'next30days';

export function findFilter(value: string): AddonBlockTimelineFilter {
  const filters = [...STATUS_FILTERS, ...DATE_FILTERS];
  const withValue = (wanted: string) => filters.find((filter) => filter.value === wanted);

  return withValue(value) ?? withValue(DEFAULT_FILTER)!;
}
