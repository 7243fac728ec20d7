/** Says what the lists are that drop down from selects: the kit gives them roles that contradict each other. */
export function describeSelectLists(): void {
  document.addEventListener('ionPopoverWillPresent', ({ target }) => {
    const popover = target as HTMLElement;
    const list = popover.querySelector('ion-select-popover ion-list');
    const select = document.querySelector<HTMLIonSelectElement>('ion-select.select-expanded');
    if (list && select) {
      list.role = 'presentation';
      popover.role = 'dialog';
      popover.ariaLabel =
        select.ariaLabel || select.label || select.querySelector('[slot=label]')?.textContent || '';
    }
  });
}
