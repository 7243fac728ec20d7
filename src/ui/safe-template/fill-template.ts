import type { Type } from '@angular/core';

import { CoreText } from '@/services/text/text';
import { markItems } from './template-list';

/** What takes the place of a mark in a template: a text, a picture, or a component with its data. */
export type TemplatePart = string | number | TemplatePicture | TemplateComponent;

export interface TemplatePicture {
  src: string;
  alt: string;
}

export interface TemplateComponent {
  component: Type<unknown>;
  /** Values of the component's inputs, and listeners of its outputs. */
  data?: object;
  /** What stands in an attribute instead, such as an address. Nothing when absent. */
  text?: string;
}

/** Where a component will stand. */
export interface TemplatePlace {
  place: Element;
  part: TemplateComponent;
}

/** Marks the place of a component until the markup has been made safe. */
const PLACE = 'data-template-part';

/**
 * Puts texts in place of their marks, and empty elements where components will stand. Texts stay texts, wherever they
 * land: nothing in them becomes markup, and no mark in them is replaced.
 */
export function fillTemplate(template: string, parts: Map<string, TemplatePart>): string {
  const { body } = new DOMParser().parseFromString(template, 'text/html');
  // Places that the template names itself lead nowhere.
  body.querySelectorAll(`[${PLACE}]`).forEach((element) => element.removeAttribute(PLACE));
  markItems(body);
  const marks = [...parts.keys()].filter(Boolean).sort((a, b) => b.length - a.length);
  if (!marks.length) {
    return body.innerHTML;
  }
  const pattern = new RegExp(`(${marks.map((mark) => CoreText.escapeForRegex(mark)).join('|')})`);

  for (const element of body.querySelectorAll('*')) {
    for (const attribute of element.attributes) {
      const pieces = attribute.value.split(pattern);
      if (pieces.length > 1) {
        attribute.value = pieces.map((piece) => textOf(parts.get(piece) ?? piece)).join('');
      }
    }
  }

  const walker = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) {
    texts.push(walker.currentNode as Text);
  }
  for (const text of texts) {
    const pieces = text.data.split(pattern);
    if (pieces.length > 1) {
      text.replaceWith(...pieces.map((piece) => nodeFor(piece, parts.get(piece), text)));
    }
  }

  return body.innerHTML;
}

/** The places of components in the filled template, with what belongs there. */
export function findPlaces(content: Element, parts: Map<string, TemplatePart>): TemplatePlace[] {
  return Array.from(content.querySelectorAll(`[${PLACE}]`), (place) => ({
    place,
    part: parts.get(place.getAttribute(PLACE)!) as TemplateComponent,
  }));
}

function nodeFor(mark: string, part: TemplatePart | undefined, { ownerDocument }: Text): Node {
  if (typeof part !== 'object') {
    return ownerDocument.createTextNode(String(part ?? mark));
  }
  if ('src' in part) {
    // In this document, nothing loads.
    const picture = ownerDocument.createElement('img');
    picture.setAttribute('src', part.src);
    picture.alt = part.alt;

    return picture;
  }
  const place = ownerDocument.createElement('span');
  place.setAttribute(PLACE, mark);

  return place;
}

/** In an attribute, a picture is its address. */
function textOf(part: TemplatePart): string {
  if (typeof part !== 'object') {
    return String(part);
  }

  return 'src' in part ? part.src : (part.text ?? '');
}
