import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreBlockDisplayData } from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

@Injectable({ providedIn: 'root' })
export class AddonBlockTimelineHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockTimeline';
  readonly blockName = 'timeline';

  async getDisplayData(): Promise<CoreBlockDisplayData> {
    const { AddonBlockTimelineComponent } = await import('./timeline-block');

    return {
      title: 'addon.block_timeline.pluginname',
      class: 'addon-block-timeline',
      component: AddonBlockTimelineComponent,
    };
  }
}

export const AddonBlockTimelineHandler = makeSingleton(AddonBlockTimelineHandlerService);
