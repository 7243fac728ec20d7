import { ChangeDetectionStrategy, Component, DoCheck, OnDestroy, OnInit } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonTextarea } from '@ionic/angular/ion-textarea';

import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { listen } from '@/services/events/events';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreSites } from '@/services/sites/sites';
import { CoreEditLock } from '@/services/sync/edit-lock';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { showStored } from '@/services/sync/show-sending';
import { CoreUtils } from '@/services/util/utils';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { Tryout, TRYOUT_GROUP, TRYOUT_SYNCED, TRYOUT_WORK } from './tryout';
import type { TryoutWork } from './tryout.contract';

const COMPONENT = 'gallery_tryout';

/** A form whose texts and files are kept until a demo site has them. */
@Component({
  selector: 'gallery-unsent-work',
  templateUrl: './unsent-work.html',
  styleUrl: './unsent-work.scss',
  imports: [CoreAttachmentsComponent, CoreFilesComponent, FormsModule, IonButton, IonTextarea],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryUnsentWorkComponent implements OnInit, DoCheck, OnDestroy {
  readonly component = COMPONENT;
  readonly siteId = CoreSites.getCurrentSiteId();
  text = '';
  files: CoreFormFile[] = [];
  unsent: CoreOfflineEntry<{ text: string }>[] = [];
  sent: TryoutWork[] = [];
  isSending = false;
  /** Whether files are still on their way into the form. */
  isOpening = false;

  /** Names what is in the form, also when it is sent again or edited. */
  private id = crypto.randomUUID() as string;
  private readonly lock = new CoreEditLock(COMPONENT, TRYOUT_WORK, this.siteId);
  private release?: () => void;

  constructor() {
    listen(TRYOUT_SYNCED, () => this.load(), this.siteId);
  }

  async ngOnInit(): Promise<void> {
    CoreCronDelegate.register({
      name: 'GalleryTryoutSyncCronHandler',
      execute: (siteId, force) => Tryout.sync(siteId, force),
      getInterval: () => Tryout.syncInterval,
    });
    await this.load();
  }

  async send(event: Event): Promise<void> {
    event.preventDefault();
    const { siteId, id, text } = this;
    const files = [...this.files];
    this.isSending = true;
    try {
      const { state } = await CoreOfflineSend.run(TRYOUT_WORK, {
        siteId,
        id,
        group: TRYOUT_GROUP,
        data: { text },
        files,
      });
      await Tryout.invalidate('', siteId);
      if (state === 'stored') {
        showStored();
      }
      // Somebody may have gone on writing meanwhile.
      const isDone =
        this.text === text && !CoreFileUploader.areFileListDifferent(this.files, files);
      if (isDone) {
        this.clear();
      }
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    } finally {
      this.isSending = false;
    }
    await this.load();
  }

  /** From now on the browser asks before it closes or reloads the window. */
  ngDoCheck(): void {
    if (this.text || this.files.length) {
      this.release ??= holdUnsavedInput();
    } else {
      this.release?.();
      this.release = undefined;
    }
  }

  async sync(): Promise<void> {
    // What the site refuses tells why.
    await CoreUtils.ignoreErrors(Tryout.sync(this.siteId, true));
    await this.load();
  }

  async edit({ id, data, files }: CoreOfflineEntry<{ text: string }>): Promise<void> {
    this.clear();
    this.lock.hold(id);
    this.id = id;
    this.text = data.text;
    this.isOpening = true;
    try {
      this.files = await CoreFileUploader.copyFilesToEdit(files);
    } catch (error) {
      this.clear();
      await CoreDomUtils.showErrorModal(error);
    } finally {
      this.isOpening = false;
    }
  }

  async discard({ id }: CoreOfflineEntry): Promise<void> {
    await CoreOfflineSend.discard(TRYOUT_WORK, this.siteId, id);
    await this.load();
  }

  ngOnDestroy(): void {
    this.lock.end();
    this.release?.();
  }

  private clear(): void {
    this.lock.release();
    void CoreFileUploader.clearTmpFiles(this.files);
    this.id = crypto.randomUUID();
    this.text = '';
    this.files = [];
  }

  private async load(): Promise<void> {
    if (this.siteId) {
      this.unsent = await CoreOfflineSend.getEntries(TRYOUT_WORK, this.siteId);
      this.sent = await CoreUtils.ignoreErrors(Tryout.getWorks(this.siteId), this.sent);
    }
  }
}
