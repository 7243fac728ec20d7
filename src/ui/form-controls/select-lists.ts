import { PageOverlays } from '@/services/dialogs/page-overlays';

/** The kit opens the lists of fields by itself. */
export function prepareSelectLists(): void {
  document.addEventListener('ionPopoverWillPresent', ({ target }) =>
    describe(target as HTMLElement),
  );
  // The back button closes them, and leaves the page as it is.
  for (const kind of ['Popover', 'ActionSheet', 'Alert', 'Modal']) {
    document.addEventListener(`ion${kind}WillPresent`, ({ target }) =>
      PageOverlays.follow(target as HTMLIonPopoverElement),
    );
  }
}

/** Says what a list is that drops down from a field: the kit gives it roles that contradict each other. */
function describe(popover: HTMLElement): void {
  const list = popover.querySelector('ion-select-popover ion-list');
  const select = document.querySelector<HTMLIonSelectElement>('ion-select.select-expanded');
  if (list && select) {
    list.role = 'presentation';
    popover.role = 'dialog';
    popover.ariaLabel =
      select.ariaLabel || select.label || select.querySelector('[slot=label]')?.textContent || '';
  }
}
