import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';

/** Keeps activities on the device: what their service reads for it, with all files. */
export class ActivityDownloads extends CoreCourseActivityPrefetchHandlerBase {
  readonly modName: string;
  readonly component: string;

  constructor(
    readonly name: string,
    protected override readonly provider: CoreActivityProvider,
  ) {
    super();
    ({ modName: this.modName, component: this.component } = provider);
  }
}
