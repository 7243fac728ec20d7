import { CoreEvents } from '@/services/events/events';
import { CoreText } from '@/services/text/text';
import { attempt } from './last-moment';
import type { WriteStep } from './write-journal';

const PREFIX = 'offline_steps ';

/**
 * What is known of sending things that aren't stored (any more): their form may send them again. What the site may have without
 * an answer lies where full devices still keep drafts, so that the next page knows it, too.
 */
export class OpenSteps {
  private readonly steps = new Map<string, (WriteStep | null)[]>();

  constructor() {
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) =>
      attempt(() =>
        Object.keys(localStorage)
          .filter((name) => name.startsWith(PREFIX) && name.includes(siteId))
          .forEach((name) => localStorage.removeItem(name)),
      ),
    );
  }

  get(key: string): (WriteStep | null)[] | undefined {
    return (
      this.steps.get(key) ?? CoreText.parseJSON(attempt(() => localStorage.getItem(PREFIX + key)))
    );
  }

  set(key: string, steps: (WriteStep | null)[], isSent = false): void {
    this.steps.set(key, steps);
    attempt(() =>
      isSent || !steps.some(Boolean)
        ? localStorage.removeItem(PREFIX + key)
        : localStorage.setItem(PREFIX + key, JSON.stringify(steps)),
    );
  }
}
