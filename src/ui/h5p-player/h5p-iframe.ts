import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  input,
  OnDestroy,
  OnInit,
  output,
  signal,
} from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreH5P, type CoreH5PDisplayOptions, type CoreH5PPackage } from '@/services/h5p/h5p';
import { Translate } from '@/services/lang/translate';
import { type CorePackage, PackagesBlocked } from '@/services/packages/package-host';
import type { CorePackageOwner } from '@/services/packages/package-saves';
import { CorePackages } from '@/services/packages/packages';
import { CoreSites } from '@/services/sites/sites';
import { CoreOpenHere } from '@/services/sync/open-here';
import { CoreLogger } from '@/services/util/logger';
import { CoreIframeComponent } from '../iframe/iframe';
import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import { CorePackageFrameComponent } from '../package-frame/package-frame';
import type { H5PNews, H5PRun } from './run-time/run';
import { makeStartPage, START_PAGE } from './start-page';

/** Where what people do in a content goes. In texts it goes nowhere: there it is practice. */
export interface CoreH5PKeeping {
  owner: CorePackageOwner;
  /** Where somebody has stopped. Asked once all that was saved before is stored. */
  readEarlier(): Promise<H5PRun['earlier']>;
}

/** No content is higher: more would be a mistake, or worse. In pixels. */
const GREATEST_HEIGHT = 20_000;
/** Until the content tells its own. In pixels. */
const FIRST_HEIGHT = 230;

/**
 * Plays an interactive content, as high as it is: its package, or the site's own player where that can't be had here.
 */
@Component({
  selector: 'core-h5p-iframe',
  template: `
    @switch (place()) {
      @case ('here') {
        <core-package-frame
          [package]="package()"
          [height]="height() ?? firstHeight"
          [hasFullscreenButton]="false"
          (ready)="start()"
          (told)="receive($event)"
          (refused)="playOnSite($event)"
        />
      }
      @case ('site') {
        <core-iframe
          allowFullscreen
          iframeHeight="440"
          [hasHelp]="false"
          [src]="onlinePlayerUrl()"
        />
      }
      @case ('nowhere') {
        <core-load-error [message]="problem()" (tryAgain)="prepare()" />
      }
    }
    @if (!place() || (place() === 'here' && height() === undefined)) {
      <core-loading />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
      min-height: 230px;
    }
    core-loading {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      background: var(--surface);
    }
  `,
  imports: [
    CoreIframeComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePackageFrameComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreH5PIframeComponent implements OnInit, OnDestroy {
  /** The address of the content's package. */
  readonly fileUrl = input.required<string>();
  readonly displayOptions = input<CoreH5PDisplayOptions>();
  /** The site's own page that plays it. */
  readonly onlinePlayerUrl = input.required<string>();
  /** What the package on this device belongs to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Keeps what people do, where that counts. */
  readonly keeping = input<CoreH5PKeeping>();

  /** Somebody has begun to do something, or is through. All that was saved before is stored. */
  readonly worked = output<{ isDone: boolean }>();

  protected readonly firstHeight = FIRST_HEIGHT;
  protected readonly place = signal<'here' | 'site' | 'nowhere' | undefined>(undefined);
  protected readonly package = signal<CorePackage | undefined>(undefined);
  protected readonly height = signal<number | undefined>(undefined);
  protected readonly problem = signal('');

  private readonly logger = CoreLogger.getInstance('CoreH5PIframeComponent');
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly destroyRef = inject(DestroyRef);
  private opening?: Promise<CoreH5PPackage | undefined>;
  /** Else the content would go on from where it was, and take back what was done since. */
  private readonly openHere = new CoreOpenHere(this.siteId, () => this.start());

  async ngOnInit(): Promise<void> {
    await this.prepare();
  }

  ngOnDestroy(): void {
    void this.opening?.then((opened) => opened?.close());
  }

  protected async prepare(): Promise<void> {
    this.ngOnDestroy();
    this.package.set(undefined);
    // The frame gets ready while the package is unpacked.
    this.place.set(CorePackages.isAvailable() ? 'here' : undefined);
    this.opening = this.open();
    if (!(await this.opening) && (!this.place() || this.place() === 'here')) {
      this.playOnSite();
    }
  }

  /** Everything that was saved before is here by now. */
  protected async start(): Promise<void> {
    const opened = await this.opening;
    if (!opened) {
      return;
    }
    try {
      const keeping = this.keeping();
      const data: H5PRun = {
        displayOptions: this.displayOptions() ?? { frame: false, copyright: false },
        isKept: !!keeping,
        earlier: await keeping?.readEarlier(),
      };
      const files = new Map(await makeStartPage());
      if (keeping) {
        await this.openHere.note(`h5p ${this.fileUrl()}`);
      }
      if (!this.destroyRef.destroyed) {
        this.package.set({
          isNewer: !!this.package(),
          files,
          unpacked: opened.files,
          start: START_PAGE,
          data,
          owner: keeping?.owner,
        });
      }
    } catch (error) {
      this.playOnSite(error);
    }
  }

  private async open(): Promise<CoreH5PPackage | undefined> {
    try {
      return await CoreH5P.openPackage(this.siteId, {
        fileUrl: this.fileUrl(),
        onlinePlayerUrl: this.onlinePlayerUrl(),
        component: this.component(),
        componentId: this.componentId(),
      });
    } catch (error) {
      this.logger.warn('A package can not be opened here', error);
      return undefined;
    }
  }

  protected playOnSite(reason?: unknown): void {
    if (reason) {
      this.logger.warn('A content is not played here', reason);
    }
    this.problem.set(
      reason instanceof PackagesBlocked
        ? reason.message
        : Translate.instant('core.h5p.needsconnection'),
    );
    this.place.set(CoreNetwork.isOnline() ? 'site' : 'nowhere');
  }

  /** It comes from the content, so it may be anything. */
  protected receive(message: unknown): void {
    const news = (message ?? {}) as Partial<Record<string, unknown>> & Partial<H5PNews>;
    if ('height' in news && typeof news.height === 'number' && news.height > 0) {
      this.height.set(Math.min(news.height, GREATEST_HEIGHT));
    } else if ('hasFailed' in news) {
      this.playOnSite();
    } else if ('isDone' in news || 'isAtWork' in news) {
      this.worked.emit({ isDone: 'isDone' in news });
    }
  }
}
