import type { CoreCourseModuleData } from '@/services/course/course-data';
import { AddonModResourceHelper } from './resource-helper';

it('reads files of which the site has nothing more to tell', async () => {
  const module = { customdata: 'null' } as CoreCourseModuleData;
  expect(await AddonModResourceHelper.getAfterLinkDetails(module, 2)).toBe('');
});
