import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  ViewEncapsulation,
} from '@angular/core';

/**
 * Places the button for a screen's main action where a thumb reaches it. It stands in the page's content,
 * also when a piece of the page brings it: `<core-fab slot="fixed"><ion-fab-button [attr.aria-label]="..." (click)="add()">`.
 */
@Component({
  selector: 'core-fab',
  template: '<ng-content />',
  styleUrl: './fab.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreFabComponent {
  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      const content = element.closest('ion-content');
      if (element.slot === 'fixed' && element.parentElement !== content) {
        // Only there can anything be fixed.
        content?.append(element);
      }
    });
    inject(DestroyRef).onDestroy(() => element.remove());
  }
}
