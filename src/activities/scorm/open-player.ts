import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CoreFollowedLink } from '@/services/delegates/link';

/** Opens what a link to the player of the site's own pages names, on top of the activity's screen. */
export async function openPlayer({
  id,
  params,
  siteId,
  courseId,
}: CoreFollowedLink): Promise<void> {
  const [cmId, instance] = [id('id'), id('a')];
  const options = {
    siteId,
    courseId: courseId ?? id('courseid') ?? id('cid'),
    modNavOptions: {
      // This way it is opened once, and not again by whoever comes back or loads the page anew.
      nextNavigation: {
        path: 'player',
        options: {
          params: {
            mode: params['mode'] || undefined,
            attempt: params['newattempt'] === 'on' ? crypto.randomUUID() : undefined,
            organizationId: params['currentorg'] || undefined,
            scoId: id('scoid'),
          },
        },
      },
    },
  };
  if (cmId) {
    await CoreCourseHelper.navigateToModule(cmId, options);
  } else if (instance) {
    await CoreCourseHelper.navigateToModuleByInstance(instance, 'scorm', options);
  }
}
