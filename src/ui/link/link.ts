import { booleanAttribute, Directive, ElementRef, inject, input, OnChanges } from '@angular/core';

import { CoreUrl } from '@/services/text/url';
import { onByDefault } from '../flag-input';
import { openLink } from './open-link';

/**
 * Opens a link the way the app opens links: `<a core-link [href]="url" [capture]="true">`. Also for items. Without more,
 * it opens in the system's browser.
 */
@Directive({ selector: '[core-link]', host: { '(click)': 'open($event)' } })
export class CoreLinkDirective implements OnChanges {
  /** Where it leads; the anchor's own address when absent. */
  readonly href = input<string | null>();
  /** Offers the address to the app's own screens first. */
  readonly capture = input(false, { transform: booleanAttribute });
  /** Signs the person in on pages of the current site. */
  readonly autoLogin = input(true, { transform: onByDefault });
  /** Opens it inside the app. */
  readonly inApp = input(false, { transform: booleanAttribute });
  /** Tells that the app is left. */
  readonly showBrowserWarning = input(true, { transform: onByDefault });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnChanges(): void {
    // The directive takes the address from the anchor, which would be no link to a keyboard or a screen reader then.
    const href = this.href();
    if (this.element.matches('a') && href && CoreUrl.isAllowed(href, 'link')) {
      this.element.setAttribute('href', href);
    }
  }

  protected open(event: MouseEvent): void {
    const url = this.href() || this.element.getAttribute('href');
    if (!url || event.defaultPrevented || event.ctrlKey || event.metaKey || event.shiftKey) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();

    void openLink(url, {
      capture: this.capture(),
      autoLogin: this.autoLogin(),
      inApp: this.inApp(),
      showBrowserWarning: this.showBrowserWarning(),
    });
  }
}
