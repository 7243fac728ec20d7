import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { unlessSilent } from '@/services/sync/patience';
import { CoreUtils } from '@/services/util/utils';
import type { CoreCourseModuleRecord } from './course.contract';
import { CoreCourses } from './courses';
import { hasStoredSections, modulesOf, readSections } from './sections';

const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;

/** For how many milliseconds people wait for a site where what is stored may serve. */
const PATIENCE = 3000;
/** The same where nothing is stored: they follow a link then, and can't tap anything else. */
const LIMIT = 15_000;

interface ModuleReadOptions {
  /** Where to look when the site can't be reached; all courses of the person when absent. */
  courseId?: number;
  strategy?: CoreSitesReadingStrategy;
}

export const moduleKey = (cmId: number) => `CoreCourse:module:${cmId}`;

export function readModule(
  site: CoreSite,
  cmId: number,
  options: ModuleReadOptions = {},
): Promise<CoreCourseModuleRecord> {
  const preSets = {
    cacheKey: moduleKey(cmId),
    ...CoreSites.getReadingStrategyPreSets(options.strategy),
  };

  return orFromSections(
    site,
    site.read('core_course_get_module', { cmid: cmId }, preSets),
    ({ id }) => id === cmId,
    options,
  );
}

export function readModuleByInstance(
  site: CoreSite,
  instance: number,
  modname: string,
  options: ModuleReadOptions = {},
): Promise<CoreCourseModuleRecord> {
  const preSets = CoreSites.getReadingStrategyPreSets(options.strategy);

  return orFromSections(
    site,
    site.read('core_course_get_module_by_instance', { instance, modname }, preSets),
    (module) => module.instance === instance && module.modname === modname,
    options,
  );
}

/** While the site can't be reached, a module that was never opened may still be known from the contents of its course. */
function orFromSections(
  site: CoreSite,
  reading: Promise<CoreCourseModuleRecord>,
  isWanted: (module: CoreCourseModuleRecord) => boolean,
  options: ModuleReadOptions,
): Promise<CoreCourseModuleRecord> {
  const found = findModule(site, reading, isWanted, options);

  // Should the answer come after all, the next try finds it on this device.
  return options.strategy === CACHE_FIRST ? unlessSilent(found, LIMIT) : found;
}

async function findModule(
  site: CoreSite,
  reading: Promise<CoreCourseModuleRecord>,
  isWanted: (module: CoreCourseModuleRecord) => boolean,
  { courseId, strategy }: ModuleReadOptions,
): Promise<CoreCourseModuleRecord> {
  try {
    // Whoever takes what is stored doesn't wait long for a site that keeps silent.
    return await (strategy === CACHE_FIRST ? CoreUtils.timeoutPromise(reading, PATIENCE) : reading);
  } catch (error) {
    const module =
      strategy !== SERVER_ONLY && !CoreUtils.isWebServiceError(error)
        ? await findStoredModule(site, isWanted, courseId)
        : undefined;

    return module ?? reading;
  }
}

async function findStoredModule(
  site: CoreSite,
  isWanted: (module: CoreCourseModuleRecord) => boolean,
  courseId?: number,
): Promise<CoreCourseModuleRecord | undefined> {
  for (const id of courseId ? [courseId] : await knownCourseIds(site)) {
    if (await hasStoredSections(site, id)) {
      const module = modulesOf(await readSections(site, id, CACHE_FIRST)).find(isWanted);
      if (module) {
        return module;
      }
    }
  }

  return undefined;
}

async function knownCourseIds(site: CoreSite): Promise<number[]> {
  const options = { siteId: site.id, readingStrategy: CACHE_FIRST };
  const courses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses(options), []);

  return [site.getSiteHomeId(), ...courses.map(({ id }) => id)];
}
