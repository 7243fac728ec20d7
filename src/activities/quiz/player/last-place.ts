import type { AddonModQuizAttemptRecord } from '../quiz-service';

/** Page number of the summary, which comes after the last page. */
export const SUMMARY = -1;

/**
 * The page of an attempt on which this tab is, for when it loads again. Whoever comes back in any other way goes on where
 * the site has seen them last, which may have been on another device.
 */
export class LastPlace {
  private readonly key: string;

  constructor(siteId: string, attemptId: number) {
    this.key = `AddonModQuizPlace:${siteId}:${attemptId}`;
  }

  /** Where to go on. `unsentPage` is that of answers which wait on this device. */
  find(
    { currentpage }: AddonModQuizAttemptRecord,
    unsentPage: number | undefined,
    canGoBack: boolean,
  ): number {
    const stored = sessionStorage.getItem(this.key);
    const page = stored === null ? (unsentPage ?? currentpage) : Number(stored);

    return canGoBack || page === SUMMARY ? page : Math.max(page, currentpage);
  }

  note(page: number): void {
    sessionStorage.setItem(this.key, String(page));
  }

  forget(): void {
    sessionStorage.removeItem(this.key);
  }
}
