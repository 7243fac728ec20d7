import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

const LOOKS: Partial<Record<DownloadStatus, { icon: string; text: string }>> = {
  [DownloadStatus.DOWNLOADED]: { icon: CoreConstants.ICON_DOWNLOADED, text: 'core.downloaded' },
  [DownloadStatus.OUTDATED]: { icon: CoreConstants.ICON_OUTDATED, text: 'core.outdated' },
};

/** Follows whether a module is on this device, until it is stopped. The module's handler hears of every change. */
export class ModuleDownloadStatus {
  /** How to show it; nothing while the module isn't there. */
  look?: { icon: string; text: string };

  private readonly observer = CoreEvents.on(
    CoreEvents.PACKAGE_STATUS_CHANGED,
    ({ component, componentId, status }) => {
      const { id, modname } = this.module;
      const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(modname);
      // Site plug-ins may give ids as texts.
      if (handler?.component === component && Number(componentId) === id) {
        this.update(
          CoreCourseModulePrefetchDelegate.determineModuleStatus(
            this.module,
            status as DownloadStatus,
          ),
        );
      }
    },
    CoreSites.getCurrentSiteId(),
  );
  private isOvertaken = false;

  constructor(private readonly module: CoreCourseModuleData) {
    void CoreUtils.ignoreErrors(this.read());
  }

  stop(): void {
    this.isOvertaken = true;
    this.observer.off();
  }

  private async read(): Promise<void> {
    const { module } = this;
    const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(module, module.course);
    if (!this.isOvertaken) {
      this.update(status);
    }
  }

  private update(status?: DownloadStatus): void {
    if (status) {
      this.isOvertaken = true;
      this.look = LOOKS[status];
      this.module.handlerData?.updateStatus?.(status);
    }
  }
}
