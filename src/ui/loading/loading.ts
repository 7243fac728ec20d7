import {
  afterNextRender,
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  booleanAttribute,
  signal,
} from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';

import { Translate } from '@/services/lang/translate';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreUtils } from '@/services/util/utils';
import { onByDefault } from '../flag-input';
import { loadPreparation } from '../format-text/preparation';
import { findPageScroll } from './page-scroll';
import { RedrawOnIOS } from './redraw-on-ios';
import { CoreSkeletonComponent, type CoreSkeletonShape } from './skeleton';

/**
 * Shows in place of its content that it loads until `hideUntil` is true: by a spinner, or with a `shape` by the outlines of
 * what comes. When a screen loads again, the page comes back where
 * it was scrolled to.
 */
@Component({
  selector: 'core-loading',
  templateUrl: './loading.html',
  styleUrl: './loading.scss',
  imports: [CoreSkeletonComponent, IonSpinner],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[id]': 'uniqueId',
    '[class.core-loading-loaded]': 'loaded()',
    '[class.core-loading-inline]': 'isInline',
    '[attr.aria-busy]': '!loaded()',
  },
})
export class CoreLoadingComponent implements OnInit, OnChanges, AfterViewInit, OnDestroy {
  readonly hideUntil = input(false, { transform: booleanAttribute });
  /** Outlines what comes, in place of the spinner. */
  readonly shape = input<CoreSkeletonShape>();
  /** Shown as it is, so callers translate it. "Loading" when absent. */
  readonly message = input<string>();
  /** False: a small spinner that takes the room of a line. Read once. */
  readonly fullscreen = input(true, { transform: onByDefault });

  protected readonly uniqueId = `core-loading-content-${CoreUtils.getUniqueId('CoreLoadingComponent')}`;
  protected readonly loaded = signal(false);
  protected readonly defaultMessage = Translate.instant('core.loading');
  /** Whether people have begun to wait. */
  protected readonly isSlow = signal(false);
  protected isInline = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly firstLoad = Promise.withResolvers<void>();
  private readonly redrawing = new RedrawOnIOS(this.element);
  private isViewBuilt = false;
  private scrollTop?: number;

  constructor() {
    CoreElementRegistry.register(this.element, this);
  }

  /** Resolves once the content has been shown for the first time. */
  ready(): Promise<void> {
    return this.firstLoad.promise;
  }

  ngOnInit(): void {
    this.isInline = !this.fullscreen();
    if (this.shape() === 'text') {
      void CoreUtils.ignoreErrors(loadPreparation());
    }
  }

  ngOnChanges(): void {
    if (this.isViewBuilt) {
      void this.apply();
    }
  }

  ngAfterViewInit(): void {
    this.isViewBuilt = true;
    void this.apply();
  }

  ngOnDestroy(): void {
    this.redrawing.stop();
  }

  private async apply(): Promise<void> {
    if (this.hideUntil() === this.loaded()) {
      return;
    }

    if (this.hideUntil()) {
      this.loaded.set(true);
      this.firstLoad.resolve();
      this.redrawing.start();
      // Once the content has its height again, and before anybody sees it.
      afterNextRender(() => this.restoreScroll(), { injector: this.injector });
    } else {
      this.isSlow.set(false);
      this.redrawing.stop();
      // The content is still in its place while the position is read.
      this.scrollTop = (await findPageScroll(this.element))?.scrollTop;
      this.loaded.set(this.hideUntil());
    }
  }

  private async restoreScroll(): Promise<void> {
    if (this.scrollTop) {
      (await findPageScroll(this.element))?.scrollTo({ top: this.scrollTop });
    }
  }
}
