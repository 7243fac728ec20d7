import type { AnimationBuilder } from '@ionic/angular';
import { createAnimation } from '@ionic/core/components';

/**
 * A new page comes in from the side on which reading goes on, and leaves to there again. While a finger drags a page
 * away, the page follows it to the edge.
 */
export const tavrekTransitionAnimation: AnimationBuilder = (_, options) => {
  const { direction, enteringEl, leavingEl, progressCallback } = options;
  const lessMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const transition = createAnimation()
    .addElement(enteringEl)
    .beforeRemoveClass('ion-page-invisible')
    .duration(lessMotion ? 0 : 180)
    .easing('cubic-bezier(0.2, 0, 0, 1)');

  const isBack = direction === 'back';
  const moving = isBack ? leavingEl : enteringEl;
  if (!moving || lessMotion) {
    return transition;
  }

  const distance = progressCallback ? '100%' : '32px';
  const away = `translateX(${document.dir === 'rtl' ? '-' : ''}${distance})`;
  const faded = progressCallback ? 1 : 0;
  const move = createAnimation().addElement(moving).fill('both');
  if (isBack) {
    // Taps go to the page that comes to light.
    move.beforeAddClass('is-leaving').afterRemoveClass('is-leaving');
  }

  return transition.addAnimation(
    isBack
      ? move.fromTo('transform', 'none', away).fromTo('opacity', 1, faded)
      : move.fromTo('transform', away, 'none').fromTo('opacity', faded, 1),
  );
};
