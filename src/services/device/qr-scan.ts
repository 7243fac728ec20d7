import { Injectable, signal } from '@angular/core';

import { QrScanner } from '@/platform/qr-scanner';
import { makeSingleton } from '@/platform/singleton';
import { CoreCanceledError, CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';

/** Opens the scanner view as a modal, and answers what it closed with. */
export type CoreQRScannerView = (title?: string) => Promise<string | undefined>;

/** Knows the addresses of the app's own schemes, and does what they ask. Shows its failures itself. */
export interface CoreQRScanUrlHandler {
  isCustomURL(url: string): boolean;
  handleCustomURL(url: string): Promise<void>;
  treatHandleCustomURLError(error: unknown): void;
}

/**
 * Reads QR codes. The view and the handler of the app's own addresses belong to higher layers, which register them
 * when the app starts. The view calls `startScanQR` with the element for the camera's picture, and `stopScanQR` when
 * it closes.
 */
@Injectable({ providedIn: 'root' })
export class CoreQRScanService {
  private readonly hasCamera = signal(false);
  private readonly search = Promise.withResolvers<void>();
  private view?: CoreQRScannerView;
  private urlHandler?: CoreQRScanUrlHandler;
  private scan?: AbortController;

  /** Looks for a camera. That keeps browsers busy, so it begins when the first screen is there. */
  async initialize(): Promise<void> {
    this.hasCamera.set(await QrScanner.hasCamera());
    this.search.resolve();
  }

  /** Resolves when it is known whether there is a camera. */
  ready(): Promise<void> {
    return this.search.promise;
  }

  registerView(view: CoreQRScannerView): void {
    this.view = view;
  }

  registerUrlHandler(handler: CoreQRScanUrlHandler): void {
    this.urlHandler = handler;
  }

  /** A signal: the answer changes when a camera has been found. */
  canScanQR(): boolean {
    return this.hasCamera() && !!this.view;
  }

  /** Lets the user scan a code. Answers its text, or nothing when they gave up. */
  async scanQR(title?: string): Promise<string | undefined> {
    return (await this.view?.(title)) || undefined;
  }

  /** The same, but an address of the app's own schemes is opened at once, and the answer is nothing. */
  async scanQRWithUrlHandling(): Promise<string | undefined> {
    const text = await this.scanQR();
    if (!text || !this.urlHandler?.isCustomURL(text)) {
      return text;
    }

    try {
      await this.urlHandler.handleCustomURL(text);
    } catch (error) {
      this.urlHandler.treatHandleCustomURLError(error);
    }

    return undefined;
  }

  /** Shows the camera's picture in the element and answers the text of the first code. Fails when it is stopped. */
  async startScanQR(picture: HTMLElement): Promise<string> {
    this.stopScanQR();
    const scan = (this.scan = new AbortController());

    try {
      return await QrScanner.scan(picture, scan.signal);
    } catch (error) {
      if (scan.signal.aborted) {
        throw new CoreCanceledError();
      }
      if (!(error instanceof DOMException)) {
        throw error;
      }
      const isRefused = error.name === 'NotAllowedError';
      throw new CoreError(
        Translate.instant(isRefused ? 'core.cameranotallowed' : 'core.cameranotready'),
      );
    }
  }

  /** Ends a scan that is under way, and turns the camera off. */
  stopScanQR(): void {
    this.scan?.abort();
    this.scan = undefined;
  }
}

export const CoreQRScan = makeSingleton(CoreQRScanService);
