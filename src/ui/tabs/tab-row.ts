import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreRoleTabBase, type CoreSelectableTab } from '../role-tab';

export interface CoreTabRowEntry {
  /** The path of its page, or another text that tells it from the others. */
  page: string;
  /** A lang key. */
  title: string;
  class?: string;
  icon?: string;
  badge?: string;
}

/** The row of buttons above tabs. For `core-tabs` and `core-tabs-outlet`, which show what belongs to them. */
@Component({
  selector: 'core-tab-row',
  templateUrl: './tab-row.html',
  styleUrl: './tab-row.scss',
  imports: [IonBadge, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  // Firefox has the Tab key stop at what scrolls.
  host: { role: 'tablist', tabIndex: '-1' },
})
export class CoreTabRowComponent {
  readonly tabs = input.required<CoreTabRowEntry[]>();
  readonly selectedPage = input<string>();
  readonly choose = output<string>();

  protected readonly keys = new TabKeys(this);

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      if (this.selectedPage()) {
        element
          .querySelector('[aria-selected="true"]')
          ?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
      }
    });
  }

  /** The one that the keyboard reaches: the selected tab, or the first before one is. */
  protected isReachable(page: string): boolean {
    const tabs = this.tabs();

    return page === (tabs.find((tab) => tab.page === this.selectedPage()) ?? tabs[0]).page;
  }
}

class TabKeys extends CoreRoleTabBase<CoreTabRowComponent> {
  override getSelectableTabs(): CoreSelectableTab[] {
    return this.componentInstance.tabs().map(({ page }) => ({ id: page, findIndex: page }));
  }

  override isHorizontal(): boolean {
    return true;
  }

  override selectTab(page: string): void {
    this.componentInstance.choose.emit(page);
  }
}
