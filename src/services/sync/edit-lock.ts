import { CoreSites } from '@/services/sites/sites';
import { CoreSync, unsentMark } from './sync';

/** Keeps the synchronisation away from an unsent thing while somebody changes it: `lock.hold(id)`. One at a time. */
export class CoreEditLock {
  private mark?: string;
  private hasEnded = false;

  constructor(
    /** That of the service which synchronises the thing. */
    private readonly component: string,
    private readonly work: { name: string },
    private readonly siteId = CoreSites.getCurrentSiteId(),
  ) {}

  hold(id: string): void {
    const mark = unsentMark(this.work, id);
    if (mark !== this.mark && !this.hasEnded) {
      this.release();
      this.mark = mark;
      CoreSync.blockOperation(this.component, this.mark, '', this.siteId);
    }
  }

  /** Answers whether it was held. */
  release(): boolean {
    const { mark } = this;
    if (mark) {
      CoreSync.unblockOperation(this.component, mark, '', this.siteId);
      this.mark = undefined;
    }

    return !!mark;
  }

  /** For when the page goes: whoever opens something late doesn't hold it for ever. */
  end(): void {
    this.release();
    this.hasEnded = true;
  }
}
