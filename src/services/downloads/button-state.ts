import { signal } from '@angular/core';

import { LastingStorage } from '@/platform/lasting-storage';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { ALL_COURSES_CLEARED } from './courses';
import { CoreRunningDownloads } from './running';

const { DOWNLOADED, DOWNLOADING, OUTDATED } = DownloadStatus;

/** Between two looks at what is there, while a download brings one part after the other. In milliseconds. */
const PERIOD = 300;

/** What a button downloads. */
export interface DownloadSubject {
  /** Names the download among those under way. */
  id: () => string;
  /** Nothing when it can't be downloaded. */
  read: () => Promise<DownloadStatus | undefined>;
  /** Asks first, if it is large. */
  download: () => Promise<void>;
  /** The key of what people read when a failure has no text of its own. */
  failureText: string;
  /** Whether something has changed that belongs to it. */
  includes: (change: DownloadChange) => boolean;
  /** The icon, and the key of the text, for a status. */
  look: (status: DownloadStatus) => { icon: string; statusTranslatable: string };
}

/** What the events about downloads tell: the course, and that of a module also the module. */
interface DownloadChange {
  courseId?: number;
  componentId?: string | number;
}

/** What a download button shows, and what it does; or a sign that tells whether something is on this device. */
export class DownloadButtonState {
  private readonly known = signal<DownloadStatus | undefined>(undefined);
  private readonly isRead = signal(false);
  private readonly isPreparing = signal(false);
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();
  private readonly updateSoon = CoreUtils.throttle(() => void this.update(), PERIOD);
  private observer?: { off(): void };
  private isStopped = false;

  constructor(private readonly subject: DownloadSubject) {}

  /** Nothing when there is nothing to download. */
  get status(): DownloadStatus | undefined {
    return this.known();
  }

  get loading(): boolean {
    return !this.isRead() || this.isPreparing() || this.known() === DOWNLOADING;
  }

  /** Whether its own download runs, not only that of a part. */
  get isDownloading(): boolean {
    return !!this.running;
  }

  /** How many parts have come, while its download runs. */
  get progress() {
    return this.running?.progress();
  }

  get icon(): string {
    return this.look.icon;
  }

  /** The key of what the button says. */
  get statusTranslatable(): string {
    return this.look.statusTranslatable;
  }

  /** Whether it can be used without a connection. */
  get isStored(): boolean {
    return this.known() === DOWNLOADED || this.known() === OUTDATED;
  }

  /** Shows how much of it is here, from now on until `stop`. Call it again when there is a newer record. */
  follow(): void {
    if (!this.observer) {
      this.observer = CoreEvents.onMultiple(
        [
          CoreEvents.COURSE_STATUS_CHANGED,
          CoreEvents.SECTION_STATUS_CHANGED,
          CoreEvents.PACKAGE_STATUS_CHANGED,
        ],
        (change: DownloadChange) => {
          if (change.courseId === ALL_COURSES_CLEARED || this.subject.includes(change)) {
            this.updateSoon();
          }
        },
        this.siteId,
      );
      this.running?.end.catch((error) => this.tell(error));
    }
    void this.update();
  }

  stop(): void {
    this.isStopped = true;
    this.observer?.off();
  }

  /** Looks anew. */
  async update(): Promise<void> {
    if (this.isStopped || !CoreSites.isCurrentSite(this.siteId)) {
      return;
    }
    // What is shown stays when it can't be read.
    await CoreUtils.ignoreErrors(
      this.latest.run(this.subject.read).then((status) => this.known.set(status)),
    );
    this.isRead.set(true);
  }

  /** Downloads what is missing. */
  async start(): Promise<void> {
    if (this.isPreparing() || this.isDownloading) {
      return;
    }
    this.isPreparing.set(true);
    LastingStorage.ask();
    try {
      await this.subject.download();
      void CoreToasts.announce('core.downloaded');
    } catch (error) {
      this.tell(error);
    }
    await this.update();
    this.isPreparing.set(false);
  }

  private get running() {
    return CoreRunningDownloads.find(this.siteId, this.subject.id());
  }

  private get look() {
    return this.subject.look(this.loading ? DOWNLOADING : (this.known() ?? DOWNLOADED));
  }

  /** Whoever follows the same download may tell it too: dialogs that say the same show once. */
  private tell(error: unknown): void {
    if (!this.isStopped) {
      void CoreDomUtils.showErrorModalDefault(error, this.subject.failureText, true);
    }
  }
}
