import { CoreDb } from '@/services/db/db';
import { CoreText } from '@/services/text/text';
import { attempt } from './last-moment';
import type { WriteStep } from './write-journal';

const PREFIX = 'offline_steps ';

/**
 * What is known of sending things that aren't stored (any more): their form may send them again. What the site may have, while
 * the database doesn't tell it, lies where full devices still keep drafts: so the next page knows it, too.
 */
export class OpenSteps {
  private readonly steps = new Map<string, (WriteStep | null)[]>();

  constructor() {
    // Another tab may have sent them since.
    CoreDb.returned.subscribe(() => this.steps.clear());
  }

  get(key: string): (WriteStep | null)[] | undefined {
    return (
      this.steps.get(key) ?? CoreText.parseJSON(attempt(() => localStorage.getItem(PREFIX + key)))
    );
  }

  /** Notes them for this page. */
  set(key: string, steps: (WriteStep | null)[]): void {
    this.steps.set(key, steps);
  }

  /** Notes them for the next page, too. */
  keep(key: string, steps: (WriteStep | null)[]): void {
    this.set(key, steps);
    if (steps.some(Boolean)) {
      attempt(() => localStorage.setItem(PREFIX + key, JSON.stringify(steps)));
    } else {
      this.release(key);
    }
  }

  /** The next page needs them no more. */
  release(key: string): void {
    attempt(() => localStorage.removeItem(PREFIX + key));
  }
}
