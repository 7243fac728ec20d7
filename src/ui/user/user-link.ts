import { Directive, ElementRef, inject, input, OnInit } from '@angular/core';

import { CoreDom } from '@/services/util/dom';
import { openProfile } from './open-profile';

/** Makes an element open somebody's profile: `<ion-item button core-user-link [userId]="5" [courseId]="2">`. */
@Directive({ selector: '[core-user-link]' })
export class CoreUserLinkDirective implements OnInit {
  readonly userId = input<number>();
  readonly courseId = input<number>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit(): void {
    CoreDom.initializeClickableElementA11y(this.element, (event) => {
      const userId = this.userId();
      if (userId && !event.defaultPrevented) {
        event.preventDefault();
        event.stopPropagation();
        void openProfile(userId, this.courseId());
      }
    });
  }
}
