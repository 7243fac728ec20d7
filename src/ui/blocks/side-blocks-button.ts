import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFabComponent } from '../fab/fab';
import { findPageScroll } from '../loading/page-scroll';
import { openSideBlocks } from './open-side-blocks';

/** So many pixels from the end of a page count as being there. */
const NEAR = 24;

/**
 * Opens the blocks beside a page: a floating button that shows its name where there is room, in wide windows and at the
 * end of the page. It stands in the page's content, in the slot "fixed".
 */
@Component({
  selector: 'core-block-side-blocks-button',
  template: `
    <core-fab slot="fixed">
      <button
        type="button"
        aria-haspopup="dialog"
        [class.is-at-end]="isAtEnd()"
        [class.is-away]="isAway()"
        (click)="openBlocks()"
      >
        <ion-icon name="fas-bullhorn" aria-hidden="true" />
        <span>{{ 'core.block.opendrawerblocks' | translate }}</span>
      </button>
    </core-fab>
  `,
  styleUrl: './side-blocks-button.scss',
  imports: [CoreFabComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreBlockSideBlocksButtonComponent {
  /** "course" for the blocks of a course, "user" for those of the person's own pages. */
  readonly contextLevel = input.required<string>();
  /** The id of the course or of the person. */
  readonly instanceId = input.required<number>();
  /** Which of the person's pages; the dashboard when absent. */
  readonly myDashboardPage = input<string>();

  protected readonly isAtEnd = signal(false);
  /** While people scroll down, it covers nothing that they want to read or tap. */
  protected readonly isAway = signal(false);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly listeners = new AbortController();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.listeners.abort());
    afterNextRender(() => void this.followScroll());
  }

  protected async openBlocks(): Promise<void> {
    await openSideBlocks({
      contextLevel: this.contextLevel(),
      instanceId: this.instanceId(),
      myDashboardPage: this.myDashboardPage(),
    });
  }

  private async followScroll(): Promise<void> {
    const scroll = await findPageScroll(this.element);
    let lastTop = 0;
    const follow = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) => {
      this.isAtEnd.set(scrollHeight - clientHeight - scrollTop < NEAR);
      this.isAway.set(!this.isAtEnd() && scrollTop > Math.max(lastTop, 0));
      lastTop = scrollTop;
    };
    scroll?.addEventListener('scroll', () => follow(scroll), {
      passive: true,
      signal: this.listeners.signal,
    });
  }
}
