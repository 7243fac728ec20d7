import type { CoreCourseSectionData } from '@/services/course/course-data';
import { flattenSections, modulesOf } from '@/services/course/sections';

// Courses show their state without it.
const loadFilepool = async () => (await import('@/services/files/filepool')).CoreFilepool;

/** Owns the pictures in the texts of a course's page. */
const COMPONENT = 'CoreCourse';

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
  await filepool.addFilesToQueue(siteId, pictures, COMPONENT, courseId);
}

export async function deletePictures(siteId: string, courseId: number): Promise<void> {
  await (await loadFilepool()).removeFilesByComponent(siteId, COMPONENT, courseId);
}

export async function measurePictures(siteId: string, courseId: number): Promise<number> {
  return (await loadFilepool()).getFilesSizeByComponent(siteId, COMPONENT, courseId);
}
