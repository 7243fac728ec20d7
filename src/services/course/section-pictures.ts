import { CoreFilepool } from '@/services/files/filepool';
import type { CoreCourseSectionData } from './course-data';
import { flattenSections, modulesOf } from './sections';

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
  const pictures = CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(texts.join(''));
  await CoreFilepool.addFilesToQueue(siteId, pictures, COMPONENT, courseId);
}

export async function deletePictures(siteId: string, courseId: number): Promise<void> {
  await CoreFilepool.removeFilesByComponent(siteId, COMPONENT, courseId);
}
