import { Directive, OnDestroy } from '@angular/core';
import type { Subscription } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { inUiZone } from '@/platform/ui-zone';
import { CoreCourse } from '@/services/course/course';
import { CoreToasts } from '@/services/dialogs/toasts';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { CoreCourseResourceComponentBase } from './resource-base';

/** The base of the main components of activities: what people take part in, also without a connection. */
@Directive()
export abstract class CoreCourseActivityComponentBase
  extends CoreCourseResourceComponentBase
  implements OnDestroy
{
  isOnline = CoreNetwork.isOnline();

  private readonly network: Subscription = CoreNetwork.onChange()
    .pipe(inUiZone)
    .subscribe(() => (this.isOnline = CoreNetwork.isOnline()));

  /** What people call this type of activity. */
  get moduleName(): string {
    return CoreCourse.translateModuleName(this.module().modname, this.module().modplural);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.network.unsubscribe();
  }

  /** Sends what waits on this device for this activity. */
  protected async sync(): Promise<CoreSyncResult> {
    return { updated: false, warnings: [] };
  }

  /** What waits goes first, so that the refresh shows it. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    const result = await CoreUtils.ignoreErrors(this.sync());
    if (result?.warnings.length) {
      void CoreToasts.show({ message: result.warnings.join(' ') });
    }
    await super.refresh(refresher);
  }
}
