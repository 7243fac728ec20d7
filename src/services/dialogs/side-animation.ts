import { createAnimation } from '@ionic/core/components';

import { CorePlatform } from '@/platform/platform';

type KitAnimation = ReturnType<typeof createAnimation>;

/** A side panel comes from its side, and goes back there: where lines end, or beside the main menu. */
export const slideIn = (modal: HTMLElement) => slide(modal);
export const slideOut = (modal: HTMLElement) => slide(modal).direction('reverse');

function slide(modal: HTMLElement): KitAnimation {
  const parts = modal.shadowRoot!;
  const backdrop = createAnimation()
    .addElement(parts.querySelector('ion-backdrop')!)
    .fromTo('opacity', 0.01, 'var(--backdrop-opacity)');
  const panel = createAnimation().addElement(parts.querySelector('.modal-wrapper')!);
  const isAtStart = modal.classList.contains('core-modal-lateral-start');
  const sign = isAtStart === CorePlatform.isRTL ? '' : '-';
  if (isAtStart) {
    // Not over the menu.
    panel.fromTo('opacity', 0, 1).fromTo('transform', `translateX(${sign}24px)`, 'translateX(0)');
  } else {
    panel
      .beforeStyles({ opacity: 1 })
      .fromTo('transform', `translateX(${sign}100%)`, 'translateX(0)');
  }

  return createAnimation()
    .addElement(modal)
    .easing('cubic-bezier(0.2, 0, 0, 1)')
    .duration(matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 200)
    .addAnimation([backdrop, panel]);
}
