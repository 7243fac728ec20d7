import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { type CoreDownloadableFile, CoreFilepool } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreCourseActivityPrefetchHandlerBase } from './activity-prefetch-handler-base';

/** The base of the handlers that download resources: modules that are files. These stay together in one folder. */
export abstract class CoreCourseResourcePrefetchHandlerBase extends CoreCourseActivityPrefetchHandlerBase {
  override async download(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.invalidateContent(module.id, courseId);
    await this.downloadOrPrefetch(module, courseId, false);
  }

  override async prefetch(
    module: CoreCourseModuleData,
    courseId: number,
    _single?: boolean,
  ): Promise<void> {
    await this.invalidateContent(module.id, courseId);
    await this.downloadOrPrefetch(module, courseId, true);
  }

  /** Downloads the module's files and those of its description. `prefetch`: for later, not to open it now. */
  protected async downloadOrPrefetch(
    module: CoreCourseModuleData,
    courseId: number,
    _prefetch?: boolean,
  ): Promise<void> {
    await this.prefetchPackage(module, courseId, async (siteId) => {
      await this.loadContents(module, courseId, true);
      const introFiles = await this.getIntroFiles(module, courseId, true);
      const { component } = this;
      await Promise.all([
        CoreFilepool.addFilesToQueue(siteId, introFiles, component, module.id),
        CoreFilepool.downloadPackage(
          siteId,
          module.url ?? '',
          filesOf(module),
          component,
          module.id,
        ),
      ]);
    });
  }

  override async getFiles(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreDownloadableFile[]> {
    await this.loadContents(module, courseId);

    return [...filesOf(module), ...(await this.getIntroFiles(module, courseId))];
  }

  /** Makes sure that the record has the files of its module. */
  protected async loadContents(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache = false,
  ): Promise<void> {
    await CoreCourse.loadModuleContents(module, courseId, {
      readingStrategy: ignoreCache ? CoreSitesReadingStrategy.SERVER_ONLY : undefined,
    });
  }
}

/** Links stand among the contents too. */
function filesOf({ contents = [] }: CoreCourseModuleData): CoreDownloadableFile[] {
  return contents.filter(({ type }) => type === 'file');
}
