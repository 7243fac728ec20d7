import { Directive, effect, input, linkedSignal, output, type Signal, signal } from '@angular/core';

import { CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseModuleCompletionData } from '@/services/course/course-data';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';

/** The base of all that shows whether somebody has done an activity: whoever changes that, all of them follow. */
@Directive()
export abstract class CompletionFollower {
  readonly completion = input<CoreCourseModuleCompletionData>();
  readonly moduleName = input('');

  readonly completionChanged = output<CoreCourseModuleCompletionData>();

  protected readonly current = linkedSignal(() => this.completion());

  constructor() {
    listen(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) => this.follow(completion));
    listen(
      CoreCourseProvider.COMPLETION_UPDATED,
      ({ completion }) => this.follow(completion),
      CoreSites.getCurrentSiteId(),
    );
  }

  private follow(completion: CoreCourseModuleCompletionData): void {
    const { cmid } = this.current() ?? {};
    // Site plug-ins may give ids as texts.
    if (cmid !== undefined && Number(completion.cmid) === Number(cmid)) {
      // Often the record is the one shown, with another state.
      this.current.set({ ...completion });
      this.completionChanged.emit(completion);
    }
  }
}

/** The name of the teacher who has decided in place of the person or the conditions, once it is known. */
export function nameOfDecider(
  completion: () => CoreCourseModuleCompletionData | undefined,
): Signal<string> {
  const name = signal('');
  effect(async () => {
    const decided = completion();
    name.set('');
    if (decided?.overrideby) {
      const { overrideby, courseId } = decided;
      const fullName = await CoreUser.getUserFullNameWithDefault(overrideby, courseId);
      if (decided === completion()) {
        name.set(fullName);
      }
    }
  });

  return name;
}
