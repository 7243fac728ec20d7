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
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';

import { CoreScreen } from '@/platform/screen';
import { CoreFabComponent } from '../fab/fab';
import { findPageScroll } from '../loading/page-scroll';
import { CoreNavBarButtonsComponent } from '../navbar-buttons/navbar-buttons';
import { openSideBlocks } from './open-side-blocks';

/** So many pixels from the end of a page count as being there. */
const NEAR = 24;

/**
 * Opens the blocks beside a page: a floating button with its name or, on phones, where it would cover what people read, an
 * icon in the header. It stands in the page's content, in the slot "fixed".
 */
@Component({
  selector: 'core-block-side-blocks-button',
  template: `
    @if (isOnPhone()) {
      <core-navbar-buttons slot="end" prepend>
        <ion-button
          fill="clear"
          aria-haspopup="dialog"
          [attr.aria-label]="'core.block.opendrawerblocks' | translate"
          (click)="openBlocks()"
        >
          <ion-icon slot="icon-only" name="fas-bullhorn" aria-hidden="true" />
        </ion-button>
      </core-navbar-buttons>
    } @else {
      <core-fab slot="fixed">
        <button
          type="button"
          aria-haspopup="dialog"
          [class.is-away]="isAway()"
          (click)="openBlocks()"
        >
          <ion-icon name="fas-bullhorn" aria-hidden="true" />
          {{ 'core.block.opendrawerblocks' | translate }}
        </button>
      </core-fab>
    }
  `,
  styleUrl: './side-blocks-button.scss',
  imports: [CoreFabComponent, CoreNavBarButtonsComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreBlockSideBlocksButtonComponent {
  /** "course" for the blocks of a course, "user" for those of the person's own pages. */
  readonly contextLevel = input.required<string>();
  /** The id of the course or of the person. */
  readonly instanceId = input.required<number>();
  /** Which of the person's pages; the dashboard when absent. */
  readonly myDashboardPage = input<string>();

  protected readonly isOnPhone = toSignal(
    CoreScreen.layoutObservable.pipe(map(() => CoreScreen.isMobile)),
    { initialValue: CoreScreen.isMobile },
  );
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
      const isAtEnd = scrollHeight - clientHeight - scrollTop < NEAR;
      this.isAway.set(!isAtEnd && scrollTop > Math.max(lastTop, 0));
      lastTop = scrollTop;
    };
    scroll?.addEventListener('scroll', () => follow(scroll), {
      passive: true,
      signal: this.listeners.signal,
    });
  }
}
