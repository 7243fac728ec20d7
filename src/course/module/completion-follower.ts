import { Directive, input, OnChanges, output } from '@angular/core';

import { CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseModuleCompletionData } from '@/services/course/course-data';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';

/** The base of all that shows whether somebody has done an activity: whoever changes that, all of them follow. */
@Directive()
export abstract class CompletionFollower implements OnChanges {
  readonly completion = input<CoreCourseModuleCompletionData>();
  readonly moduleName = input('');

  readonly completionChanged = output<CoreCourseModuleCompletionData>();

  protected current?: CoreCourseModuleCompletionData;

  constructor() {
    listen(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => this.follow(completion));
    listen(
      CoreCourseProvider.COMPLETION_UPDATED,
      ({ completion }) => this.follow(completion),
      CoreSites.getCurrentSiteId(),
    );
  }

  ngOnChanges(): void {
    this.current = this.completion();
    void this.describe();
  }

  /** Works out what screen readers say, whenever the state may be another one. */
  protected async describe(): Promise<void> {}

  private follow(completion: CoreCourseModuleCompletionData): void {
    // Site plug-ins may give ids as texts.
    if (this.current && Number(completion.cmid) === Number(this.current.cmid)) {
      this.current = completion;
      void this.describe();
      this.completionChanged.emit(completion);
    }
  }
}
