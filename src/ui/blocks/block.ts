import { ChangeDetectionStrategy, Component, input, OnChanges, viewChild } from '@angular/core';

import type { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import {
  type CoreBlockDisplayData,
  CoreBlockDelegate,
  type CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreLogger } from '@/services/util/logger';
import { CoreDynamicComponent } from '../dynamic-component/dynamic-component';

/**
 * One block of a page, shown by its handler; nothing when there is none. When the page has read its blocks again, the
 * block stays where it is, gets its new record and reads its data again.
 */
@Component({
  selector: 'core-block',
  template: `
    @if (display; as shown) {
      <core-dynamic-component [component]="shown.component" [data]="data" />
    }
  `,
  styles: `
    :host,
    core-dynamic-component {
      display: block;
    }
    :host(:empty) {
      display: none;
    }
  `,
  imports: [CoreDynamicComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[id]': 'block().instanceid ? "block-" + block().instanceid : null',
    '[class]': 'display?.class',
    '[class.is-coming]': 'isComing',
    '[attr.role]': 'display && labelledBy() ? "region" : null',
    '[attr.aria-labelledby]': 'labelledBy()',
  },
})
export class CoreBlockComponent implements OnChanges {
  readonly block = input.required<CoreServerBlock>();
  /** The kind of page, "user" or "course", and whose or which one it is. */
  readonly contextLevel = input.required<string>();
  readonly instanceId = input.required<number>();
  /** The id of the element that names the block, where the page does. */
  readonly labelledBy = input<string>();

  readonly dynamicComponent =
    viewChild<CoreDynamicComponent<CoreBlockComponentBase>>(CoreDynamicComponent);

  protected display?: CoreBlockDisplayData;
  /** Until it is known whether there is anything to show, the blocks below wait, so that none jumps under a finger. */
  protected isComing = true;
  protected data: Record<string, unknown> = {};

  constructor() {
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.load());
  }

  ngOnChanges(): void {
    void this.load();
  }

  /** Has the answers expire that the block shows, before the page reads its blocks again. */
  async invalidate(): Promise<void> {
    await this.dynamicComponent()?.instance?.invalidateContent?.();
  }

  /** For the page, when people come back to it. */
  async pageDidReturn(): Promise<void> {
    await this.dynamicComponent()?.instance?.pageDidReturn?.();
  }

  private async load(): Promise<void> {
    const block = this.block();
    const contextLevel = this.contextLevel();
    const instanceId = this.instanceId();
    let display: CoreBlockDisplayData | undefined;
    try {
      display = await CoreBlockDelegate.getBlockDisplayData(block, contextLevel, instanceId);
    } catch (error) {
      CoreLogger.getInstance('CoreBlockComponent').error(`${block.name} can't be shown`, error);
    }
    if (block !== this.block()) {
      return;
    }

    this.display = display;
    this.isComing = false;
    if (display) {
      const { title, link, linkParams, navOptions } = display;
      this.data = { block, contextLevel, instanceId, title, link, linkParams, navOptions };
    }
  }
}
