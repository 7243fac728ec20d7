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

  /**
   * The site has just told its time, in whole seconds, after it was asked at `asked` by the device's clock. It may have read
   * its clock at any moment in between: slow answers change nothing that fits.
   */
  set(now: number, asked: number): void {
    const lead = now - Date.now() / 1000;
    if (this.lead < lead || this.lead > now + 1 - asked) {
      this.lead = lead;
      void CoreStorage.set(keyOf(this.siteId), lead).catch(() => undefined);
    }
  }

  /** What the device's clock shows at a time of the site. */
  toDeviceTime(time: number): number {
    return time - this.lead;
  }
}
