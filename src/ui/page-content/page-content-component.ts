import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import type { CoreSkeletonShape } from '../loading/skeleton';
import type { CorePageContent } from './page-content';

/**
 * Shows what stands inside it once there is content, or that it is on its way, or why it couldn't be read. With the class
 * of the content's width, such as "reading-width", the outlines and the page's title stand where the content will; with
 * "full-width" the outlines take all the room, as wide tables do.
 */
@Component({
  selector: 'core-page-content',
  template: `
    <core-loading [shape]="shape()" [hideUntil]="!of().isLoading()">
      @if (of().failure(); as reason) {
        <core-load-error [message]="reason" (tryAgain)="of().load()" />
      } @else {
        <ng-content />
      }
    </core-loading>
  `,
  styles: ':host { display: contents }',
  imports: [CoreLoadErrorComponent, CoreLoadingComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CorePageContentComponent {
  /** What `pageContent` has made. */
  readonly of = input.required<Pick<CorePageContent<unknown>, 'isLoading' | 'failure' | 'load'>>();
  /** The outlines of what comes. */
  readonly shape = input<CoreSkeletonShape | undefined>('text');
}
