import { CoreUrl } from '@/services/text/url';
import type { SiteFileOwner } from '../external-content/site-file';

/** Follows a tapped link of a text, if there was one: within the page, in the app, or in the browser. */
export function followLink(event: MouseEvent, text: HTMLElement, owner: SiteFileOwner): void {
  const link = (event.target as Element).closest('a, area');
  const address = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
  if (!address || event.defaultPrevented) {
    return;
  }

  event.stopPropagation();
  if (address.startsWith('#')) {
    event.preventDefault();
    findTarget(address.slice(1), text)?.scrollIntoView();
  } else if (!event.ctrlKey && !event.metaKey && !event.shiftKey) {
    event.preventDefault();
    void open(address, owner);
  }
}

async function open(address: string, owner: SiteFileOwner): Promise<void> {
  const { openLink } = await import('../link/open-link');
  await openLink(address, { capture: true, ...owner });
}

/** The place that a link such as "#answers" means: in its own text, else in the texts around it. */
function findTarget(fragment: string, text: HTMLElement): Element | undefined {
  const name = CoreUrl.decodeURIComponent(fragment);
  const findIn = (container?: Element | null) =>
    Array.from(container?.querySelectorAll('[id], [name]') ?? []).find(
      (element) => element.id === name || element.getAttribute('name') === name,
    );

  return findIn(text) ?? findIn(text.closest('ion-content'));
}
