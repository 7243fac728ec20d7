/** Words and signs of a text behind which the site hides an explanation. */
const TOOLTIPS = ['toggle', 'bs-toggle']
  .flatMap((name) => [`[data-${name}="tooltip"]`, `[data-${name}="popover"]`])
  .join();

/** Lets the keyboard reach them, and screen readers tell that they can be pressed. */
export function prepareTooltips(body: HTMLElement): void {
  for (const element of body.querySelectorAll<HTMLElement>(TOOLTIPS)) {
    if (!explanationOf(element) || leadsElsewhere(element)) {
      continue;
    }
    element.classList.add('core-has-tooltip');
    element.tabIndex = 0;
    element.role = 'button';
    element.ariaHasPopup = 'dialog';
    // An icon of the site's own font, which isn't here.
    if (!element.textContent.trim() && !element.querySelector('img, svg')) {
      element.replaceChildren('?');
      element.classList.add('is-sign');
    }
  }
}

/** Shows the explanation that was tapped or pressed, if there was one. */
export function showTooltip(event: Event): void {
  const element = (event.target as Element).closest<HTMLElement>('.core-has-tooltip');
  if (element) {
    event.preventDefault();
    event.stopPropagation();
    void open(element, event);
  }
}

async function open(element: HTMLElement, event: Event): Promise<void> {
  const [{ CorePopovers }, { CoreBSTooltipComponent }] = await Promise.all([
    import('@/services/dialogs/popovers'),
    import('../tooltip/tooltip'),
  ]);
  const { html, bsHtml } = element.dataset;

  await CorePopovers.open({
    component: CoreBSTooltipComponent,
    componentProps: { content: explanationOf(element), html: (bsHtml ?? html) === 'true' },
    label: element.textContent.trim(),
    event,
  });
}

function explanationOf({ dataset, title }: HTMLElement): string | undefined {
  const { content, bsContent, originalTitle, bsOriginalTitle, bsTitle } = dataset;

  return [
    bsContent,
    content,
    bsTitle,
    dataset['title'],
    title,
    bsOriginalTitle,
    originalTitle,
  ].find((text) => text?.trim());
}

/** A link stays a link, whatever it says about itself. */
const leadsElsewhere = (element: Element) => !!element.closest('a[href]:not([href="#"])');
