import type { AddonModH5PActivityAttempts } from '../h5pactivity-service';

const NOT_GRADED = 0;
const AVERAGE = 2;

/** Somebody's score in percent, by the way in which the activity grades; nothing where there is none. */
export function scoreOf(
  grademethod: number,
  { attempts, scored }: Pick<AddonModH5PActivityAttempts, 'attempts' | 'scored'>,
): number | undefined {
  const counted =
    grademethod === NOT_GRADED
      ? []
      : grademethod === AVERAGE
        ? attempts
        : (scored?.attempts.slice(0, 1) ?? []);
  // Attempts at a content without points say nothing.
  const shares = counted
    .filter(({ maxscore }) => maxscore)
    .map(({ rawscore, maxscore }) => (100 * rawscore) / maxscore);

  return shares.length
    ? Math.round(shares.reduce((sum, share) => sum + share, 0) / shares.length)
    : undefined;
}
