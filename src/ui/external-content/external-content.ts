import { DestroyRef, Directive, ElementRef, inject, input, OnChanges } from '@angular/core';

import { CoreUrl } from '@/services/text/url';
import { untilLoadable } from './lost-media';
import { siteFileAddress, type SiteFileOwner } from './site-file';

/** Shows a file of a site: `<img core-external-content [url]="user.profileimageurl" alt="">`. Also for media and links. */
@Directive({ selector: '[core-external-content]', host: { '(error)': 'showWhenLoadable()' } })
export class CoreExternalContentDirective implements OnChanges {
  readonly src = input<string | null>();
  /** The same as `src`, which the browser would load at once when it stands in the markup. */
  readonly url = input<string | null>();
  /** The site that the file belongs to; the current one when absent. */
  readonly siteId = input<string>();
  /** What the file belongs to, so that its copy on this device is deleted with its owner. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly attribute = this.element.matches('a, area') ? 'href' : 'src';
  private request = 0;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.request++);
  }

  async ngOnChanges(): Promise<void> {
    const request = ++this.request;
    const url = this.url() || this.src();
    if (!url || !CoreUrl.isAllowed(url, this.attribute === 'href' ? 'link' : 'media')) {
      this.element.removeAttribute(this.attribute);
      return;
    }

    const address = await siteFileAddress(url, this.owner);
    if (request !== this.request) {
      return;
    }
    if (address) {
      this.element.setAttribute(this.attribute, address);
    } else {
      // Without an address, browsers show a broken picture before they tell of it.
      this.element.removeAttribute(this.attribute);
      this.element.dispatchEvent(new Event('error'));
    }
  }

  protected async showWhenLoadable(): Promise<void> {
    const { request } = this;
    const url = this.url() || this.src();
    if (url && (await untilLoadable(url, this.owner, this.element)) && request === this.request) {
      await this.ngOnChanges();
    }
  }

  private get owner(): SiteFileOwner {
    return {
      siteId: this.siteId(),
      component: this.component(),
      componentId: this.componentId(),
    };
  }
}
