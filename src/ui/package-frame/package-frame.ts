import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  input,
  OnDestroy,
  OnInit,
  output,
  signal,
} from '@angular/core';

import { type CorePackage, PackageHost } from '@/services/packages/package-host';
import { CorePackages } from '@/services/packages/packages';
import { CoreSites } from '@/services/sites/sites';
import { onByDefault } from '../flag-input';
import { CoreIframeComponent } from '../iframe/iframe';

/**
 * Shows a package: downloaded web pages that belong together and need scripts and storage. They run on an origin of their
 * own, where nothing of the app is in their reach. `package-host/README.md` tells how to use it.
 */
@Component({
  selector: 'core-package-frame',
  template: `
    <core-iframe
      allowFullscreen
      [showFullscreenOnToolbar]="hasFullscreenButton()"
      [allowAutoLogin]="false"
      [hasHelp]="false"
      [src]="address()"
      [iframeWidth]="width()"
      [iframeHeight]="height()"
      [style.min-height]="height() ? 0 : null"
      [autoFullscreenOnRotate]="autoFullscreenOnRotate()"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
    }
  `,
  imports: [CoreIframeComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePackageFrameComponent implements OnInit, OnDestroy {
  /** What to show. It may come later than the frame. */
  readonly package = input<CorePackage>();

  /** The size of the frame, in pixels; as large as its place when absent. */
  readonly width = input<number>();
  readonly height = input<number>();
  /** Whether the header offers the full screen. Contents inside a text have a button of their own. */
  readonly hasFullscreenButton = input(true, { transform: onByDefault });
  /** Fills the screen while the device lies on its side. */
  readonly autoFullscreenOnRotate = input(false, { transform: booleanAttribute });

  /** All that packages of the account have saved before is stored now. */
  readonly ready = output<void>();
  /** What the pages tell, once all that they have saved before is stored. They are written by strangers: it may be anything. */
  readonly told = output<unknown>();
  /** Packages can't be shown: the browser gives frames no storage (`PackagesBlocked`), or the host was never reached. */
  readonly refused = output<unknown>();

  protected readonly address = signal('');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly host = signal<PackageHost | undefined>(undefined);
  /** Whether pages may still save something. */
  private isOpen = false;

  constructor() {
    effect(() => {
      const [host, shown] = [this.host(), this.package()];
      if (host && shown) {
        this.isOpen = true;
        void host.show(shown);
      }
    });
  }

  async ngOnInit(): Promise<void> {
    const address = await CorePackages.getAddress(this.siteId);
    const host = new PackageHost(this.siteId, address, () => this.element.querySelector('iframe'));
    host.onMessage = (message) => this.told.emit(message);
    this.address.set(address);
    try {
      await host.ready;
      this.host.set(host);
      this.ready.emit();
    } catch (error) {
      this.refused.emit(error);
    }
  }

  ngOnDestroy(): void {
    this.host()?.end();
    if (this.isOpen && this.package()?.owner) {
      // Its last messages don't arrive any more.
      void CorePackages.visit(this.siteId);
    }
  }

  /** Tells something to the first page of the package. */
  tell(message: unknown): void {
    this.host()?.tell(message);
  }

  /** Ends the package: call it before the frame goes, or what pages save at their end comes a little later. */
  async close(): Promise<void> {
    if (this.isOpen) {
      await this.host()?.close();
      this.isOpen = false;
    }
  }
}
