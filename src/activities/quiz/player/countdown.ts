import { AddonModQuiz } from '../quiz-service';
import type { SiteClock } from '../site-clock';

/** Browsers can't wait for weeks, and clocks are set meanwhile. */
const LONGEST_WAIT = 600;

/** Counts down to the end of an attempt, but only once there is little time left. Times are in seconds. */
export class Countdown {
  /** When the attempt ends, by the device's clock; absent while nobody has to hurry. */
  endTime?: number;
  private timeout?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly rules: string[],
    private readonly clock: SiteClock,
  ) {}

  /** Follows the end that the site has told, which teachers may change. */
  follow(end: number | undefined): void {
    this.stop();
    if (!end) {
      return;
    }
    const wait = AddonModQuiz.getTimeUntilCountdown(this.rules, end, this.clock.now);
    if (wait <= 0) {
      this.endTime = this.clock.toDeviceTime(end);
    } else {
      this.timeout = setTimeout(() => this.follow(end), Math.min(wait, LONGEST_WAIT) * 1000);
    }
  }

  stop(): void {
    clearTimeout(this.timeout);
    this.endTime = undefined;
  }
}
