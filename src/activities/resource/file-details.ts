import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonModResourceDetails, AddonModResourceOptions } from './resource.contract';

/** A file that changes within that time of its upload counts as unchanged. */
const UPLOADING = 5 * CoreConstants.SECONDS_MINUTE;

/** What there is to tell about the files of a resource, as far as the options ask for it. */
export function readFileDetails(
  { showsize, showtype, showdate }: AddonModResourceOptions,
  files: CoreCourseModuleFile[],
): AddonModResourceDetails {
  const [main] = files;
  const { timecreated = 0, timemodified = 0 } = main;
  const isModified = timemodified > timecreated + UPLOADING;

  return {
    ...(showsize && { size: files.reduce((size, { filesize }) => size + (filesize ?? 0), 0) }),
    ...(showtype && { type: CoreMimetypeUtils.getMimetypeDescription(main) }),
    ...(showdate && (isModified ? { modifieddate: timemodified } : { uploadeddate: timecreated })),
  };
}

/** The same in words: "1.2 MB · PDF · Uploaded 3 May". */
export function describeFile({
  showsize,
  showtype,
  showdate,
  filedetails = {},
}: AddonModResourceOptions): string {
  const { size, extension, mimetype, type, modifieddate, uploadeddate } = filedetails;
  const typeName =
    extension || (mimetype && CoreMimetypeUtils.getMimetypeDescription(mimetype)) || type;

  return [
    showsize && size && CoreText.bytesToSize(size, 1),
    showtype && typeName,
    showdate &&
      (modifieddate
        ? dateText('modifieddate', modifieddate)
        : uploadeddate && dateText('uploadeddate', uploadeddate)),
  ]
    .filter(Boolean)
    .join(' · ');
}

function dateText(name: 'modifieddate' | 'uploadeddate', seconds: number): string {
  const $a = CoreTimeUtils.userDate(seconds * 1000, 'core.strftimedatetimeshort');

  return Translate.instant(`addon.mod_resource.${name}`, { $a });
}
