import { ChangeDetectionStrategy, Component, computed, effect, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CorePluginFileDelegate } from '@/services/delegates/plugin-file-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreH5P } from '@/services/h5p/h5p';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { CoreDownloadRefreshComponent } from '../download-refresh/download-refresh';
import { CoreH5PIframeComponent } from './h5p-iframe';

/** An interactive content in a text. It loads when somebody wants to play it. */
@Component({
  selector: 'core-h5p-player',
  template: `
    @if (showPackage()) {
      <core-h5p-iframe
        [fileUrl]="fileUrl()"
        [displayOptions]="displayOptions()"
        [onlinePlayerUrl]="src()"
        [component]="component()"
        [componentId]="componentId()"
      />
    } @else {
      <div class="placeholder">
        <ion-button
          fill="clear"
          [attr.aria-label]="'core.h5p.play' | translate"
          (click)="play($event)"
        >
          <ion-icon slot="icon-only" name="far-circle-play" aria-hidden="true" />
        </ion-button>
        <core-download-refresh
          canTrustDownload
          [status]="state()"
          [enabled]="canDownload()"
          [loading]="calculating()"
          (action)="download()"
        />
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      margin-block: var(--space-4);
    }
    .placeholder {
      position: relative;
      display: grid;
      place-items: center;
      height: 230px;
      border: var(--hairline);
      border-radius: var(--radius);
      background: var(--ground) url('/assets/img/icons/h5p.svg') center 25px / 100px no-repeat;
    }
    ion-button {
      font-size: 2.5rem;
    }
    core-download-refresh {
      position: absolute;
      inset-block-start: var(--space-2);
      inset-inline-end: var(--space-2);
    }
  `,
  imports: [
    CoreDownloadRefreshComponent,
    CoreH5PIframeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreH5PPlayerComponent {
  /** The site's own page that plays the content. Its parameters name the package, and what to show around it. */
  readonly src = input.required<string>();
  /** What the package on this device belongs to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  protected readonly showPackage = signal(false);
  protected readonly canDownload = signal(false);
  protected readonly calculating = signal(true);
  protected readonly state = signal<DownloadStatus | undefined>(undefined);

  private readonly urlParams = computed(() => CoreUrl.extractUrlParams(this.src()));
  protected readonly fileUrl = computed(() => this.urlParams()['url'] ?? '');
  protected readonly displayOptions = computed(() =>
    CoreH5P.h5pPlayer.getDisplayOptionsFromUrlParams(this.urlParams()),
  );

  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly latest = new CoreLatest();

  constructor() {
    effect((onCleanup) => {
      const [fileUrl, onlinePlayerUrl] = [this.fileUrl(), this.src()];
      if (!CoreH5P.canKeep(this.site, { fileUrl, onlinePlayerUrl })) {
        this.canDownload.set(false);
        this.calculating.set(false);
        return;
      }
      void this.calculateState(fileUrl);
      const observer = CoreFilepool.getFileEventNameByUrl(this.site.id, fileUrl).then((name) =>
        CoreEvents.on(name, () => void this.calculateState(fileUrl), this.site.id),
      );
      onCleanup(() => void observer.then((it) => it.off()));
    });
  }

  /** What is here or small enough is played here; `core-h5p-iframe` decides it. */
  protected play(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.showPackage.set(true);
  }

  protected async download(): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    const [siteId, fileurl] = [this.site.id, this.fileUrl()];
    try {
      const size = await CorePluginFileDelegate.getFileSize({ fileurl }, siteId);
      await CoreDomUtils.confirmDownloadSize({ size, total: true });
      await CoreFilepool.addToQueueByUrl(siteId, fileurl, this.component(), this.componentId());
    } catch (error) {
      // Whoever has changed their mind hears nothing.
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
      await this.calculateState(fileurl);
    }
  }

  private async calculateState(fileUrl: string): Promise<void> {
    this.calculating.set(true);
    try {
      const read = () => CoreFilepool.getFileStateByUrl(this.site.id, fileUrl);
      this.state.set(await this.latest.run(read));
      this.canDownload.set(true);
    } catch (error) {
      if (error instanceof CoreOvertakenError) {
        return;
      }
      this.canDownload.set(false);
    }
    this.calculating.set(false);
  }
}
