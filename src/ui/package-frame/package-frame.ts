import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  output,
} from '@angular/core';

import { CoreIframeComponent } from '../iframe/iframe';
import { getPackageHostUrl, isFromHost, LONGEST_START } from './package-host';

/**
 * Shows a package: downloaded web pages that belong together and need scripts and storage. They run on an origin of their
 * own, where nothing of the app is in their reach.
 */
@Component({
  selector: 'core-package-frame',
  template: `
    <core-iframe
      allowFullscreen
      showFullscreenOnToolbar
      [allowAutoLogin]="false"
      [hasHelp]="false"
      [src]="host"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
    }
  `,
  imports: [CoreIframeComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(window:message)': 'receive($event)' },
})
export class CorePackageFrameComponent implements OnChanges, OnDestroy {
  /** The files of the package, by their paths in it. */
  readonly files = input.required<Map<string, File>>();
  /** The path of the first page. */
  readonly start = input.required<string>();

  /** Packages can't be shown: the browser gives frames no storage, or the host was never reached. */
  readonly refused = output<void>();

  protected readonly host = getPackageHostUrl();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isReady = false;
  private readonly timer = setTimeout(() => this.refused.emit(), LONGEST_START);

  ngOnChanges(): void {
    this.show();
  }

  ngOnDestroy(): void {
    clearTimeout(this.timer);
  }

  protected receive(event: MessageEvent): void {
    if (!isFromHost(event, this.frame)) {
      return;
    }
    clearTimeout(this.timer);
    if (event.data.refused) {
      this.refused.emit();
    } else if (event.data.ready) {
      this.isReady = true;
      this.show();
    }
  }

  private get frame(): HTMLIFrameElement | null {
    return this.element.querySelector('iframe');
  }

  private show(): void {
    if (this.isReady) {
      const message = { files: this.files(), start: this.start() };
      this.frame?.contentWindow?.postMessage(message, new URL(this.host!).origin);
    }
  }
}
