import {
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  OnChanges,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { isWithin, pathOf, plainPath } from '@/services/navigation/paths';
import { CoreInnerOutlet } from '../inner-outlet';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreTabRowComponent, type CoreTabRowEntry } from '../tabs/tab-row';

/** After so many milliseconds, outlines show. */
const SLOW = 200;

/** One tab, whose content is a page of its own. */
export interface CoreTabsOutletTab extends CoreTabRowEntry {
  /** The full path of its page, below the path of the page that holds the tabs. */
  page: string;
  /** Given to the page as its parameters. */
  pageParams?: Record<string, unknown>;
}

/**
 * Tabs inside a page, each showing a page of a child route. Without one in the address, the tab chosen last opens, or the
 * first. The tabs' pages hear when the outer page comes and goes, so it needn't pass that on.
 */
@Component({
  selector: 'core-tabs-outlet',
  templateUrl: './tabs-outlet.html',
  styleUrl: './tabs-outlet.scss',
  imports: [
    CoreInnerOutlet,
    CoreLoadingComponent,
    CoreTabRowComponent,
    IonRouterOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTabsOutletComponent implements OnChanges {
  readonly tabs = input.required<CoreTabsOutletTab[]>();
  /** Shows that the tabs are being loaded until this is true. */
  readonly hideUntil = input(false);
  /** Fires when another tab is shown. */
  readonly tabChange = output<CoreTabsOutletTab>();

  private readonly outlet = viewChild.required(CoreInnerOutlet);
  private readonly router = inject(Router);
  private readonly ownPath = CoreNavigator.getRouteFullPath(inject(ActivatedRoute));

  protected selectedPage?: string;
  protected readonly isPageShown = signal(false);
  /** Whether people have seen outlines in place of the first page, which then shows its own at once. */
  protected readonly wasSlow = signal(false);
  private readonly madeAt = performance.now();

  constructor() {
    CoreNavigator.pageChanges
      .pipe(takeUntilDestroyed())
      .subscribe((path) => this.followAddress(path));
  }

  /** The place of the tab shown, or nothing before one is. */
  get selectedIndex(): number | undefined {
    const index = this.tabs().findIndex(({ page }) => page === this.selectedPage);

    return index < 0 ? undefined : index;
  }

  ngOnChanges(): void {
    this.followAddress(pathOf(this.router.url));
  }

  /** Shows the tab. Its page enters again if it was there, and finds changed parameters. */
  async selectByIndex(index: number): Promise<void> {
    const tab = this.tabs()[index];
    if (tab && !(await this.open(tab)) && tab.page === this.selectedPage) {
      this.outlet().enterAgain();
    }
  }

  protected showPage(): void {
    if (!this.isPageShown()) {
      this.isPageShown.set(true);
      this.wasSlow.set(performance.now() - this.madeAt > SLOW);
    }
  }

  protected choose(page: string): void {
    void this.open(this.tabs().find((tab) => tab.page === page)!);
  }

  private open(tab: CoreTabsOutletTab): Promise<boolean> {
    return CoreNavigator.openInnerPage(tab.page, { params: tab.pageParams });
  }

  private followAddress(path: string): void {
    const tabs = this.tabs();
    if (path === this.ownPath && this.hideUntil() && tabs.length) {
      const { page, pageParams } = tabs[this.selectedIndex ?? 0];
      void CoreNavigator.openInnerPage(page, { params: pageParams, insteadOf: path });
    } else if (isWithin(path, this.ownPath)) {
      const tab = tabs.find(({ page }) => isWithin(plainPath(path), plainPath(page)));
      if (tab && tab.page !== this.selectedPage) {
        this.selectedPage = tab.page;
        this.tabChange.emit(tab);
      }
    }
  }
}
