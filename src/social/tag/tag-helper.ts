import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

/** Something that carries a tag. */
export interface CoreTagFeedItem {
  /** Its page on the site. */
  url: string;
  heading: string;
  details: string[];
  /** The picture of whoever has made it, and the name that goes with it. */
  avatarUrl?: string;
  fullname?: string;
  /** The icon of its activity. */
  iconUrl?: string;
  /** Whether that icon has colours of its own. */
  branded?: boolean;
}

/** Reads what sites send as markup about tagged items. */
@Injectable({ providedIn: 'root' })
export class CoreTagHelperProvider {
  /**
   * The items of an area's list. In each entry the first link leads to the item and names it; a picture with the class
   * "userpicture" is that of a person, any other one the icon of an activity; further blocks are details.
   */
  parseFeedContent(content: string): CoreTagFeedItem[] {
    const page = new DOMParser().parseFromString(content, 'text/html');

    return [...page.querySelectorAll('li')].flatMap((entry) => readEntry(entry) ?? []);
  }
}

export const CoreTagHelper = makeSingleton(CoreTagHelperProvider);

function readEntry(entry: HTMLElement): CoreTagFeedItem | undefined {
  const link = [...entry.querySelectorAll('a')].find((candidate) => textOf(candidate));
  const url = link?.getAttribute('href');
  if (!link || !url) {
    return undefined;
  }

  const picture = entry.querySelector('img.userpicture');
  const icon = entry.querySelector('img:not(.userpicture)');
  const details = [...entry.querySelectorAll('p, div')]
    .filter((block) => !block.contains(link) && !block.querySelector('p, div'))
    .map(textOf)
    .filter(Boolean);

  return {
    url,
    heading: textOf(link),
    details,
    ...(picture && {
      avatarUrl: picture.getAttribute('src') ?? '',
      fullname: picture.getAttribute('alt') ?? '',
    }),
    ...(icon && {
      iconUrl: icon.getAttribute('src') ?? '',
      branded: icon.classList.contains('branded'),
    }),
  };
}

const textOf = (element: Element) => element.textContent.replace(/\s+/g, ' ').trim();
