import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';

import { nameAction } from '../name-action';
import { CoreProgressBarComponent } from '../progress-bar/progress-bar';

/** One of the items that a screen shows in order, such as a chapter. */
export interface CoreNavigationBarItem<Item = unknown> {
  /** What `action` answers. */
  item: Item;
  title?: string;
  /** Whether it is the one shown. */
  current?: boolean;
  /** Whether it can be entered. */
  enabled: boolean;
}

/** Leads to the previous and the next item, and tells how far one has got. Shows nothing for a single item. */
@Component({
  selector: 'core-navigation-bar',
  templateUrl: './navigation-bar.html',
  styleUrl: './navigation-bar.scss',
  imports: [CoreProgressBarComponent, IonButton, IonIcon],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreNavigationBarComponent<Item = unknown> {
  readonly items = input<CoreNavigationBarItem<Item>[]>([]);
  /** The keys of what the arrows say, with the title of their item as `$a`. */
  readonly previousTranslate = input('core.previous');
  readonly nextTranslate = input('core.next');

  // Site plug-ins give these too.
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();

  /** The item that somebody chose. The screen shows it and marks it as the current one. */
  readonly action = output<Item>();

  /** -1 when no item is the current one. The screen may have marked another one in place, so it is looked up anew. */
  protected get currentIndex(): number {
    return this.items().findIndex(({ current }) => current);
  }

  /** -1 at the beginning. */
  protected get previousIndex(): number {
    const { currentIndex } = this;

    return this.items().findLastIndex(({ enabled }, index) => enabled && index < currentIndex);
  }

  /** -1 at the end. */
  protected get nextIndex(): number {
    const { currentIndex } = this;

    return this.items().findIndex(({ enabled }, index) => enabled && index > currentIndex);
  }

  protected labelOf(index: number, key: string): string {
    return nameAction(key, this.items()[index]?.title);
  }

  /** Chooses an item, unless it is the current one or can't be entered. */
  navigate(index: number): void {
    const target = this.items()[index];
    if (target?.enabled && index !== this.currentIndex) {
      this.action.emit(target.item);
    }
  }
}
