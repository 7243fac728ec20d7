const ATTACHED = '.core-attached img';

/**
 * Attached pictures stay in sight until others of their names have loaded: such as somebody's own, when the site's copy takes
 * its place. Call it right before `content` takes the place of what is `shown`.
 */
export function keepPictures(shown: Element, content: Element): void {
  const formers = [...shown.querySelectorAll<HTMLImageElement>(ATTACHED)].filter(isLoaded);
  for (const picture of content.querySelectorAll<HTMLImageElement>(ATTACHED)) {
    const former = formers.find(({ alt }) => alt === picture.alt);
    if (former && !isLoaded(picture)) {
      formers.splice(formers.indexOf(former), 1);
      picture.replaceWith(former);
      // Outside the page, it would wait until people can see it.
      picture.loading = 'eager';
      picture.addEventListener('load', () => isLoaded(picture) && former.replaceWith(picture));
    }
  }
}

/** Not just a place for it. */
const isLoaded = ({ complete, naturalWidth, src }: HTMLImageElement) =>
  complete && !!naturalWidth && !src.startsWith('data:');
