import { CoreStorage } from '@/services/config/storage';

const keyOf = (siteId: string) => `AddonModQuizSiteClock:${siteId}`;

/**
 * The time of a site, in seconds. Attempts end by the site's clock, and devices may be minutes off. What a site has told
 * stays known, also without a connection.
 */
export class SiteClock {
  private lead = 0;

  private constructor(private readonly siteId: string) {}

  static async of(siteId: string): Promise<SiteClock> {
    const clock = new SiteClock(siteId);
    clock.lead = await CoreStorage.get(keyOf(siteId), 0);

    return clock;
  }

  get now(): number {
    return Date.now() / 1000 + this.lead;
  }

  /** The site has just told its time. */
  set(now: number): void {
    const lead = now - Date.now() / 1000;
    // Answers travel for different times.
    if (Math.abs(lead - this.lead) > 1) {
      this.lead = lead;
      void CoreStorage.set(keyOf(this.siteId), lead).catch(() => undefined);
    }
  }

  /** What the device's clock shows at a time of the site. */
  toDeviceTime(time: number): number {
    return time - this.lead;
  }
}
