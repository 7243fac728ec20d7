import { Translate } from '@/services/lang/translate';
import { CoreMimetypeUtils } from './mimetype-utils';

/** Which files a form takes, for people and for the picker. */
export interface CoreFileTypeList {
  info: { name?: string; extlist: string }[];
  mimetypes: string[];
}

/** Reads a site's list of extensions, MIME types and groups, as in ".pdf, image/*, document". */
export function readAcceptedTypes(acceptedTypes: string): CoreFileTypeList {
  const entries = acceptedTypes.split(/[\s,;]+/).filter(Boolean);
  const info: CoreFileTypeList['info'] = [];
  const mimetypes = new Set<string>();

  for (const entry of new Set(entries)) {
    const group = entry.replace(/\/\*$/, '');
    const extensions = CoreMimetypeUtils.getGroupMimeInfo(group, 'extensions');
    if (extensions.length) {
      const kind = group.replace(/^web_/, '');
      info.push({ name: Translate.instant(`core.filetype_${kind}`), extlist: dotted(extensions) });
      CoreMimetypeUtils.getGroupMimeInfo(group, 'mimetypes').forEach((type) => mimetypes.add(type));
      continue;
    }

    const isMimetype = entry.includes('/');
    const extension = isMimetype
      ? CoreMimetypeUtils.getExtension(entry)
      : entry.replace(/^\./, '').toLowerCase();
    const mimetype = isMimetype ? entry : CoreMimetypeUtils.getMimeType(extension);
    // A type without a name is known by its extension.
    mimetypes.add(mimetype ?? `.${extension}`);
    info.push({
      ...(mimetype && { name: CoreMimetypeUtils.getMimetypeDescription(mimetype) }),
      extlist: extension ? dotted([extension]) : '',
    });
  }

  return { info, mimetypes: [...mimetypes] };
}

/** Whether a file of this name belongs to one of the types. */
export function isAccepted(filename: string, mimetypes: string[]): boolean {
  const extension = CoreMimetypeUtils.getFileExtension(filename);
  const mimetype = CoreMimetypeUtils.getMimeType(extension);

  return (
    mimetypes.includes(`.${extension}`) ||
    (!!mimetype &&
      mimetypes.some(
        (type) => type === mimetype || type === `${mimetype.split('/')[0]}/*` || type === '*/*',
      ))
  );
}

const dotted = (extensions: string[]) => extensions.map((extension) => `.${extension}`).join(' ');
