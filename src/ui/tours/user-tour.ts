import { DestroyRef, Directive, ElementRef, inject, input, OnInit } from '@angular/core';

import { type CoreUserTour, CoreTours } from './tours';

/** Explains an element to people who see it for the first time: `<ion-button [userTour]="tour">`. */
@Directive({ selector: '[userTour]' })
export class CoreUserTourDirective implements OnInit {
  readonly userTour = input.required<CoreUserTour>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      if (isIntersecting) {
        void CoreTours.offer(this.userTour(), this.element);
      }
    });
    observer.observe(this.element);
    this.destroyRef.onDestroy(() => observer.disconnect());
  }
}
