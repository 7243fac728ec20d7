import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUtils } from '@/services/util/utils';
import { findPageScroll } from '../loading/page-scroll';
import { openSideBlocks } from './open-side-blocks';

/** After the last movement of the page, in milliseconds. */
const COMES_BACK_AFTER = 400;

/**
 * Opens the blocks beside a page: a tab at the edge from which they come, out of the way while people scroll. It stands in
 * the page's content, in the slot "fixed".
 */
@Component({
  selector: 'core-block-side-blocks-button',
  template: `
    <button
      type="button"
      aria-haspopup="dialog"
      [attr.aria-label]="'core.block.opendrawerblocks' | translate"
      (click)="openBlocks()"
    >
      <ion-icon name="fas-chevron-left" aria-hidden="true" />
    </button>
  `,
  styleUrl: './side-blocks-button.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreBlockSideBlocksButtonComponent {
  /** "course" for the blocks of a course, "user" for those of the person's own pages. */
  readonly contextLevel = input.required<string>();
  /** The id of the course or of the person. */
  readonly instanceId = input.required<number>();
  /** Which of the person's pages; the dashboard when absent. */
  readonly myDashboardPage = input<string>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly listeners = new AbortController();
  private readonly comeBack = CoreUtils.debounce(
    () => this.element.classList.remove('is-away'),
    COMES_BACK_AFTER,
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.listeners.abort());
    void this.followScroll();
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
    const stepAside = () => {
      this.element.classList.add('is-away');
      this.comeBack();
    };
    scroll?.addEventListener('scroll', stepAside, {
      passive: true,
      signal: this.listeners.signal,
    });
  }
}
