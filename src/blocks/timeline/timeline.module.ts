import { NgModule } from '@angular/core';

import { provideTaskList } from '@/services/course/task-lists';
import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

export class AddonBlockTimelineHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockTimeline';
  readonly blockName = 'timeline';
  readonly component = () => import('./timeline-block').then((m) => m.AddonBlockTimelineComponent);
}

@NgModule({
  providers: [
    provideBlocks(new AddonBlockTimelineHandlerService()),
    provideTaskList(() => import('./follow-work').then((m) => m.followWork)),
  ],
})
export class AddonBlockTimelineModule {}
