import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** How long the camera's picture rests between two looks at it. */
const LOOK_INTERVAL = 150;

/** Reads QR codes with the device's camera. */
@Injectable({ providedIn: 'root' })
export class QrScannerProvider {
  async hasCamera(): Promise<boolean> {
    const devices = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? [];

    return devices.some(({ kind }) => kind === 'videoinput');
  }

  /** Shows the camera's picture in the element until it holds a code, whose text is the answer. */
  async scan(view: HTMLElement, signal: AbortSignal): Promise<string> {
    const camera = await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment' },
    });
    const video = document.createElement('video');
    Object.assign(video, { srcObject: camera, muted: true, playsInline: true });
    Object.assign(video.style, { width: '100%', height: '100%', objectFit: 'cover' });

    try {
      signal.throwIfAborted();
      view.append(video);
      const [detector] = await Promise.all([this.loadDetector(), video.play()]);

      for (;;) {
        signal.throwIfAborted();
        const [code] = await detector.detect(video);
        if (code) {
          return code.rawValue;
        }
        await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL));
      }
    } finally {
      camera.getTracks().forEach((track) => track.stop());
      video.remove();
    }
  }

  private async loadDetector() {
    const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
    prepareZXingModule({
      overrides: { locateFile: (name: string) => `assets/qr-scanner/${name}` },
    });

    return new BarcodeDetector({ formats: ['qr_code'] });
  }
}

export const QrScanner = makeSingleton(QrScannerProvider);
