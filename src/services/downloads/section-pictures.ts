import type { CoreCourseSectionData } from '@/services/course/course-data';
import { flattenSections, modulesOf } from '@/services/course/sections';
import type { FileOwner } from '@/services/files/stored-sizes';

// Courses show their state without it.
const loadFilepool = async () => (await import('@/services/files/filepool')).CoreFilepool;

/** What the pictures in the texts of a course's page belong to. */
export const ownerOfPictures = (courseId: number): FileOwner => ({
  component: 'CoreCourse',
  componentId: courseId,
});

/** Keeps the pictures in the texts between activities, and in their descriptions, on the device. */
export async function downloadPictures(
  siteId: string,
  courseId: number,
  sections: CoreCourseSectionData[],
): Promise<void> {
  const texts = [
    ...flattenSections(sections).map(({ summary }) => summary),
    ...modulesOf(sections).map(({ description }) => description ?? ''),
  ];
  const filepool = await loadFilepool();
  const pictures = filepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(texts.join(''));
  const { component, componentId } = ownerOfPictures(courseId);
  await filepool.addFilesToQueue(siteId, pictures, component, componentId);
}

export async function deletePictures(siteId: string, courseId: number): Promise<void> {
  const { component, componentId } = ownerOfPictures(courseId);
  await (await loadFilepool()).removeFilesByComponent(siteId, component, componentId);
}
