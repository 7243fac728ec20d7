import { Injectable, inject } from '@angular/core';
import { DomSanitizer, SafeHtml } from '@angular/platform-browser';
import createDOMPurify, {
  type Config,
  type DOMPurify,
  type UponSanitizeAttributeHookEvent,
} from 'dompurify';

import { makeSingleton } from '@/platform/singleton';
import { keepInPlace } from './inline-style';
import { CoreUrl, type CoreUrlUse } from './url';

const CONFIG: Config = {
  ADD_TAGS: ['iframe'],
  ADD_ATTR: ['allow', 'allowfullscreen', 'frameborder', 'scrolling'],
  // Fields of a question belong to the app's form around it, so only a form of their own goes, not what is in it.
  // Style sheets and dialogs would reach beyond the text.
  FORBID_TAGS: ['form', 'style', 'dialog', 'template', 'slot', 'marquee'],
  FORBID_ATTR: ['command', 'commandfor', 'popover', 'popovertarget', 'popovertargetaction', 'slot'],
};

/** What a frame may ask for. Camera, microphone and place would be the app's own, and maybe granted already. */
const FRAME_FEATURES = ['autoplay', 'encrypted-media', 'fullscreen', 'picture-in-picture'];

/**
 * Makes markup from outside safe to show. Every place that shows markup asks it.
 *
 * It keeps what people write with: classes, tables, media, formulas, input fields, frames with an allowed address.
 * It drops what acts: scripts, event handlers, unsafe addresses, and what would cover other parts of the app.
 */
@Injectable({ providedIn: 'root' })
export class CoreSanitizerProvider {
  private readonly purifier = createPurifier();
  private readonly angular = inject(DomSanitizer);

  /** The safe part of the markup. */
  sanitize(html: string | null | undefined): string {
    return this.purifier.sanitize(html ?? '', CONFIG);
  }

  /** The same for `[innerHTML]` in a template, which would drop styles and input fields of plain texts. */
  toSafeHtml(html: string | null | undefined): SafeHtml {
    return this.angular.bypassSecurityTrustHtml(this.sanitize(html));
  }
}

export const CoreSanitizer = makeSingleton(CoreSanitizerProvider);

function createPurifier(): DOMPurify {
  const purifier = createDOMPurify(window);
  purifier.addHook('uponSanitizeAttribute', checkAddress);
  purifier.addHook('afterSanitizeAttributes', finishElement);

  return purifier;
}

function checkAddress(element: Element, attribute: UponSanitizeAttributeHookEvent): void {
  if (['href', 'xlink:href', 'src', 'poster', 'background'].includes(attribute.attrName)) {
    const isAllowed = CoreUrl.isAllowed(attribute.attrValue, useOf(element));
    attribute.keepAttr = isAllowed;
    attribute.forceKeepAttr = isAllowed;
  }
}

function useOf(element: Element): CoreUrlUse {
  const uses: Record<string, CoreUrlUse> = { a: 'link', area: 'link', iframe: 'frame' };

  return uses[element.localName] ?? 'media';
}

function finishElement(element: Element): void {
  if (element.hasAttribute('style')) {
    keepInPlace(element as HTMLElement);
  }
  if (element.localName === 'iframe') {
    finishFrame(element as HTMLIFrameElement);
  } else if (element.hasAttribute('href') && useOf(element) === 'link') {
    // Wherever nobody takes care of the link, the app stays open behind the page.
    element.setAttribute('target', '_blank');
    element.setAttribute('rel', 'noopener');
  }
}

function finishFrame(frame: HTMLIFrameElement): void {
  if (!frame.hasAttribute('src')) {
    frame.remove();
    return;
  }
  const features = frame.getAttribute('allow')?.split(';');
  if (features) {
    const allowed = features.filter((feature) =>
      FRAME_FEATURES.includes(feature.trim().split(/\s/)[0]),
    );
    frame.setAttribute('allow', allowed.join(';'));
  }
}
