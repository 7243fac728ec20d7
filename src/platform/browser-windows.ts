import { Injectable } from '@angular/core';
import { EMPTY, Observable, filter, interval, map, take } from 'rxjs';

import { makeSingleton } from './singleton';
import { inUiZone } from './ui-zone';

/** A page that is open in front of the app. */
export interface InAppBrowserWindow {
  /** Emits when a page has loaded. A browser keeps this to itself. */
  readonly loadStop: Observable<{ url: string }>;
  /** Emits what the page's scripts post. */
  readonly message: Observable<Record<string, unknown>>;
  /** Emits once the window is closed. */
  readonly exit: Observable<void>;
  /** Runs a script in the page, where the platform allows that. */
  executeScript(script: { code: string }): Promise<void>;
  close(): void;
}

export interface InAppBrowserOptions {
  clearsessioncache?: 'yes' | 'no';
  closebuttoncaption?: string;
}

/** Opens addresses outside the app's own screens. Callers have checked them. */
@Injectable({ providedIn: 'root' })
export class BrowserWindowsProvider {
  /** The window in front of the app that is open. */
  inApp?: InAppBrowserWindow;

  /** Opens the address in the system's browser, or the app that is there for it. Answers whether the browser let it. */
  openInBrowser(url: string): boolean {
    if (!/^https?:/.test(new URL(url, document.baseURI).protocol)) {
      // Mail, phone and map addresses open their app and would leave an empty window behind.
      location.assign(url);
      return true;
    }
    return !!this.open(url);
  }

  /** Sends fields to an address, in a new window of the browser: what they hold stands in no address. */
  postInBrowser(url: string, fields: Record<string, string>): boolean {
    const form = document.createElement('form');
    form.method = 'post';
    form.action = url;
    form.target = `posted-${crypto.randomUUID()}`;
    for (const [name, value] of Object.entries(fields)) {
      const field = document.createElement('input');
      Object.assign(field, { type: 'hidden', name, value });
      form.append(field);
    }
    const page = window.open('', form.target);
    if (!page) {
      return false;
    }
    document.body.append(form);
    // Not `form.submit`: a field may have that name.
    HTMLFormElement.prototype.submit.call(form);
    form.remove();
    page.opener = null;

    return true;
  }

  /** Opens a window in front of the app, or nothing when the browser doesn't let it. */
  openInApp(url: string, _options?: InAppBrowserOptions): InAppBrowserWindow | undefined {
    const page = this.open(url, 'popup,width=480,height=720');

    return (
      page && {
        loadStop: EMPTY,
        message: EMPTY,
        exit: interval(500).pipe(
          filter(() => page.closed),
          take(1),
          map(() => undefined),
          inUiZone,
        ),
        executeScript: async () => {},
        close: () => page.close(),
      }
    );
  }

  private open(url: string, features?: string): Window | undefined {
    const page = window.open(url, '_blank', features);
    if (page) {
      // Else the page could lead this window elsewhere.
      page.opener = null;
    }
    return page ?? undefined;
  }
}

export const BrowserWindows = makeSingleton(BrowserWindowsProvider);
