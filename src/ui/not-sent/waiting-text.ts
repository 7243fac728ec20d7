import { Pipe, type PipeTransform } from '@angular/core';

import { CoreSites } from '@/services/sites/sites';
import { isWaitingWorkBeingSent } from '@/services/sync/being-sent';

/**
 * For notices of unsent work: the key of a text that says that it waits for the site, unless it waits for something else.
 * `{{ 'core.hasdatatosync' | coreWaitingText: isBeingSent | translate }}`
 */
@Pipe({ name: 'coreWaitingText', pure: false })
export class CoreWaitingTextPipe implements PipeTransform {
  transform(key: string, isBeingSent = false): string {
    if (CoreSites.getCurrentSite()?.isLoggedOut()) {
      return 'core.datastoredsignin';
    }

    return isBeingSent || isWaitingWorkBeingSent() ? 'core.datastoredbeingsent' : key;
  }
}
