import { Injectable, Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreModalOptions, CoreModals } from './modals';

/** What the text viewer needs to know to show the text as its place of origin would. */
export interface CoreViewTextOptions {
  displayCopyButton?: boolean;
  /** Whether the site's text filters apply, in this context. */
  filter?: boolean;
  contextLevel?: string;
  instanceId?: number;
  courseId?: number;
  component?: string;
  componentId?: string | number;
  /** Listed under the text. */
  files?: unknown[];
  modalOptions?: Pick<CoreModalOptions, 'cssClass' | 'closeOnNavigate'>;
}

/** Shows a text or a page of the web outside the screen it belongs to. */
@Injectable({ providedIn: 'root' })
export class CoreContentViewerProvider {
  private loadTextViewer?: () => Promise<Type<unknown>>;

  /** For the text viewer's own module, at start: how its code is loaded. */
  registerTextViewer(load: () => Promise<Type<unknown>>): void {
    this.loadTextViewer = load;
  }

  /** Shows a long text in a modal until somebody closes it. The content may hold markup. */
  async viewText(
    title: string,
    content: string,
    { modalOptions, ...options }: CoreViewTextOptions = {},
  ): Promise<void> {
    if (!this.loadTextViewer) {
      throw new Error('No text viewer is registered');
    }
    await CoreModals.openModal({
      component: await this.loadTextViewer(),
      componentProps: { title, content, ...options },
      ...modalOptions,
    });
  }

  /** Shows an address of the web in a page of its own. */
  async openIframeViewer(title: string, url: string): Promise<void> {
    await CoreNavigator.navigateToSitePath('viewer/iframe', { params: { title, url } });
  }
}

export const CoreContentViewer = makeSingleton(CoreContentViewerProvider);
