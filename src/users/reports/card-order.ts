import type { CoreReportBuilderRow } from './report-builder.contract';

/** The places of a row's cells in the order of its card: the first one that says something is its title. */
export function cardOrder({ columns }: CoreReportBuilderRow): number[] {
  const places = [...columns.keys()];
  const title = Math.max(
    0,
    columns.findIndex((cell) => !isBlank(String(cell ?? ''))),
  );

  return [title, ...places.filter((place) => place !== title)];
}

/** Whether markup has neither words nor pictures. */
const isBlank = (markup: string) => !markup.replace(/<(?!img\b)[^<>]*>|&nbsp;/gi, '').trim();
