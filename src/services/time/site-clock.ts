import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { makeSingleton } from '@/platform/singleton';
import { SteadyClock } from '@/platform/steady-clock';
import { CoreStorage } from '@/services/config/storage';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';

const STORED_LEAD = 'CoreSiteClockLead';
/** How long what the site has said is good enough to end something by, in seconds. */
const GOOD_FOR = 60;
/** How long somebody who needs the time waits for a site that keeps silent. */
const LONGEST_WAIT = 5000;
/** How far the device's clock strays by itself. */
const SMALLEST_JUMP = 2000;

/** What was done so many seconds ago was done now. */
const JUST_NOW = 5;
/** Sites tell their time in whole seconds, and answers take a while: so many seconds later may it be there. */
const LAG = 3;

/** When something was on its way to the site. */
export interface WayToSite {
  /** When it left this device, by its clock, in milliseconds. */
  left: number;
  /** By when the site had it, by the site's clock, in seconds. */
  arrival: number;
}

/** What every answer has that tells the site's time, in whole seconds. */
export interface TellsTime {
  timenow: number;
}

/**
 * The time of a site, in seconds. What has an end ends by it, and devices may be hours off. It goes on from the site's last
 * answer, whatever is done to the device's clock. What the site has told stays known, also without a connection.
 */
export class SiteClock {
  /** The site's time when the steady clock showed 0. */
  private start: number;
  private heard?: { at: number; deviceLead: number };
  private asking?: Promise<void>;
  private askedAt = -Infinity;

  /** One for each account: `SiteClock.of` gives it. */
  constructor(
    private readonly siteId: string,
    lead: number,
  ) {
    this.start = deviceTime() + lead - steadyTime();
  }

  static of(siteId: string): Promise<SiteClock> {
    return SiteClocks.get(siteId);
  }

  get now(): number {
    return this.start + steadyTime();
  }

  /** Whether the device has slept, or its clock was set, since the site told its time. */
  get isDoubtful(): boolean {
    return !this.heard || Math.abs(SteadyClock.deviceLead - this.heard.deviceLead) > SMALLEST_JUMP;
  }

  /**
   * How many seconds ago something was done, for sites that keep what is newest. The device's clock may be wrong, but it knows
   * how long ago `time` was, in milliseconds.
   *
   * Sites only know when a thing has arrived. What was done since its former version left this device, however long that was
   * on its way, counts as done after its arrival.
   */
  ageOf(time: number, former?: WayToSite): number {
    const age = (Date.now() - time) / 1000;
    const isNew = former && time > former.left - LAG * 1000;

    return Math.max(0, Math.floor(isNew ? Math.min(age, this.now - former.arrival - LAG) : age));
  }

  /** Learns the time from an answer that tells it. The question has to go to the site itself. */
  async listen<Answer extends TellsTime>(ask: () => Promise<Answer>): Promise<Answer> {
    const asked = steadyTime();
    const answer = await ask();
    this.set(answer.timenow, asked);

    return answer;
  }

  /** For decisions that can't be taken back: asks the site, unless it has just told its time, but waits only for moments. */
  async verify(): Promise<void> {
    const isFresh = this.heard && steadyTime() - this.heard.at < GOOD_FOR;
    if (isFresh && !this.isDoubtful) {
      return;
    }
    if (!this.asking && steadyTime() - this.askedAt > LONGEST_WAIT / 1000) {
      this.askedAt = steadyTime();
      this.asking = this.ask().finally(() => (this.asking = undefined));
    }
    const waited = (steadyTime() - this.askedAt) * 1000;
    await Promise.race([this.asking, CoreWait.wait(LONGEST_WAIT - waited)]);
  }

  private async ask(): Promise<void> {
    await CoreUtils.ignoreErrors(
      this.listen(async () => {
        const site = await CoreSites.getSite(this.siteId);

        return site.write('core_site_get_time', {}, { onlyAsks: true });
      }),
    );
  }

  /** The site may have read its clock at any moment since it was asked: slow answers change nothing that fits. */
  private set(now: number, asked: number): void {
    const at = steadyTime();
    this.heard = { at, deviceLead: SteadyClock.deviceLead };
    if (this.start < now - at || this.start > now + 1 - asked) {
      this.start = now - at;
    }
    const lead = this.now - deviceTime();
    void CoreUtils.ignoreErrors(CoreStorage.forSite({ id: this.siteId }).set(STORED_LEAD, lead));
  }
}

/** The site's time in whole seconds, for screens: devices may be hours off. */
export async function readTime(siteId: string): Promise<number> {
  const clock = await SiteClock.of(siteId);
  if (clock.isDoubtful && CoreNetwork.isOnline()) {
    await clock.verify();
  }

  return Math.floor(clock.now);
}

/**
 * For what may have waited on this device, and counts only unless something newer came from another one: when it was done, by
 * the site's clock, but after the arrival of its former version. Nothing where that is now, which the site knows best, and for
 * sites that don't ask.
 */
export async function whenDone(
  site: CoreSite,
  time = Infinity,
  former?: WayToSite,
): Promise<{ time?: number }> {
  const clock = await SiteClock.of(site.id);
  const age = clock.now - Math.max(time, (former?.arrival ?? -Infinity) + LAG);
  if (age < JUST_NOW || !site.isVersionGreaterEqualThan('4.5')) {
    return {};
  }
  if (clock.isDoubtful) {
    await clock.verify();
  }

  return { time: Math.floor(clock.now - age) };
}

@Injectable({ providedIn: 'root' })
export class SiteClocksProvider {
  private readonly clocks = new Map<string, Promise<SiteClock>>();

  get(siteId: string): Promise<SiteClock> {
    const clock = this.clocks.get(siteId) ?? this.make(siteId);
    this.clocks.set(siteId, clock);

    return clock;
  }

  private async make(siteId: string): Promise<SiteClock> {
    const store = CoreStorage.forSite({ id: siteId });
    const lead = siteId ? await CoreUtils.ignoreErrors(store.get(STORED_LEAD, 0), 0) : 0;

    return new SiteClock(siteId, lead);
  }
}

const SiteClocks = makeSingleton(SiteClocksProvider);

const steadyTime = () => SteadyClock.now() / 1000;
const deviceTime = () => Date.now() / 1000;
