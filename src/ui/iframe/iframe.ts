import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  output,
  SimpleChanges,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreIframeUtils } from '@/services/device/iframe-utils';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSites } from '@/services/sites/sites';
import { parseUrl } from '@/services/text/parse-url';
import { CoreUrl } from '@/services/text/url';
import { onByDefault } from '../flag-input';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreNavBarButtonsComponent } from '../navbar-buttons/navbar-buttons';
import { CoreNoticeComponent } from '../notice/notice';
import { frameAddress } from './frame-address';
import { FullScreen } from './full-screen';

/** Shows a page of the web, or a file of this device, inside the app. Pages of the site are signed in. */
@Component({
  selector: 'core-iframe',
  templateUrl: './iframe.html',
  styleUrl: './iframe.scss',
  imports: [
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    // The `id` belongs to the frame.
    '[attr.id]': 'null',
    '[class.is-full-screen]': 'fullscreen',
    '(window:message)': 'receive($event)',
    // The button in the header still has the focus.
    '(document:keydown.escape)': 'toggleFullscreen(false)',
  },
})
export class CoreIframeComponent implements OnChanges, OnDestroy {
  /** How long a page may take before it is shown as far as it has got. */
  static readonly loadingTimeout = 15_000;

  readonly src = input<string | null>();
  /** The `id` of the frame itself. */
  readonly id = input<string>();
  readonly iframeWidth = input<string | number | null>();
  readonly iframeHeight = input<string | number | null>();
  /** Whether the page may show parts of itself on the full screen. */
  readonly allowFullscreen = input(false, { transform: booleanAttribute });
  /** Offers the full screen in the header, and gives it to the page when it asks. */
  readonly showFullscreenOnToolbar = input(false, { transform: booleanAttribute });
  /** Fills the screen while the device lies on its side. */
  readonly autoFullscreenOnRotate = input(false, { transform: booleanAttribute });
  /** Whether pages of the site are signed in. */
  readonly allowAutoLogin = input(true, { transform: onByDefault });

  /** Whether to offer help with pages that may refuse to be shown here. */
  readonly hasHelp = input(true, { transform: onByDefault });

  /** Fires each time a page has loaded. */
  readonly loaded = output<HTMLIFrameElement>();

  protected launchExternalLabel?: string;
  protected loading = true;
  protected isRefused = false;
  protected displayHelp = false;
  protected fullscreen = false;

  private readonly frame = viewChild.required<ElementRef<HTMLIFrameElement>>('frame');
  private readonly fullScreen = new FullScreen(
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement,
    (isOn) => this.toggleFullscreen(isOn),
  );
  private readonly changes = inject(ChangeDetectorRef);
  private request = 0;
  private timer?: ReturnType<typeof setTimeout>;

  protected get width(): string {
    return CoreDomUtils.formatPixelsSize(this.iframeWidth()) || '100%';
  }

  protected get height(): string {
    return CoreDomUtils.formatPixelsSize(this.iframeHeight()) || '100%';
  }

  /** What screen readers call the frame. */
  protected get name(): string {
    return parseUrl(this.src() ?? '', document.baseURI)?.hostname ?? '';
  }

  ngOnChanges({ src, autoFullscreenOnRotate }: SimpleChanges): void {
    if (src) {
      void this.show(this.src() ?? '');
    }
    if (autoFullscreenOnRotate) {
      this.fullScreen.followOrientation(this.autoFullscreenOnRotate());
    }
  }

  ngOnDestroy(): void {
    this.request++;
    clearTimeout(this.timer);
    this.fullScreen.destroy();
  }

  /** Fills the screen or stops doing so. `notifyIframe` tells the page. */
  toggleFullscreen(enable = !this.fullscreen, notifyIframe = true): void {
    if (enable === this.fullscreen) {
      return;
    }
    this.fullscreen = enable;
    this.fullScreen.set(enable);
    // The device may have been turned, which the components around don't notice.
    this.changes.markForCheck();
    if (notifyIframe) {
      // No secret, and the page may have come from elsewhere than its first address.
      const message = enable ? 'enterFullScreen' : 'exitFullScreen';
      this.frame().nativeElement.contentWindow?.postMessage(message, '*');
    }
  }

  /** Opens the page outside the app. */
  async launchExternal(): Promise<void> {
    try {
      const site = this.allowAutoLogin() ? CoreSites.getCurrentSite() : undefined;
      await CoreIframeUtils.frameLaunchExternal(this.src()!, { site });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  async openIframeHelpModal(): Promise<void> {
    if (await CoreIframeUtils.openIframeHelpModal()) {
      await this.launchExternal();
    }
  }

  protected onLoad(): void {
    const frame = this.frame().nativeElement;
    // An empty frame loads too.
    if (frame.hasAttribute('src')) {
      this.loading = false;
      this.loaded.emit(frame);
    }
  }

  protected onError(): void {
    this.loading = false;
    void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
  }

  /** Any window may send messages to the app: only the page in this frame is listened to. */
  protected receive({ source, data }: MessageEvent): void {
    if (source !== this.frame().nativeElement.contentWindow) {
      return;
    }
    if (data === 'enterFullScreen' && this.showFullscreenOnToolbar()) {
      this.toggleFullscreen(true, false);
    } else if (data === 'exitFullScreen') {
      this.toggleFullscreen(false, false);
    }
  }

  private async show(src: string): Promise<void> {
    const request = ++this.request;
    const { launchExternal, label } = CoreIframeUtils.frameShouldLaunchExternal(src);
    this.launchExternalLabel = src && launchExternal ? label : undefined;
    this.isRefused = !!src && !launchExternal && !CoreUrl.isAllowed(src, 'frame');
    if (!src || this.launchExternalLabel || this.isRefused) {
      this.frame().nativeElement.removeAttribute('src');
      return;
    }

    const isLocal = CoreUrl.isLocalFileUrl(src);
    this.displayHelp = this.hasHelp() && !isLocal && CoreIframeUtils.shouldDisplayHelpForUrl(src);
    if (isLocal) {
      this.loading = false;
    } else if (!this.timer) {
      this.timer = setTimeout(() => {
        this.loading = false;
        this.changes.markForCheck();
      }, CoreIframeComponent.loadingTimeout);
    }

    const address = isLocal ? src : await frameAddress(src, this.allowAutoLogin());
    if (request === this.request) {
      const frame = this.frame().nativeElement;
      frame.allowFullscreen = this.allowFullscreen();
      CoreIframeUtils.treatFrame(frame, false, address);
      frame.src = address;
    }
  }
}
