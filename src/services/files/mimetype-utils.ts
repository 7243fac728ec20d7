import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils, type CoreLocalFile } from '@/services/util/utils';
import { CoreFile } from './file';
import { FILE_TYPES, type FileType, OTHER_MIMETYPES, typesOfGroup } from './file-types';

const ICONS_PATH = 'assets/img/files/';

/** A file of a site or of this device, as far as its type is concerned. */
export type CoreTypedFile = CoreLocalFile | (Pick<SiteFile, 'filename'> & Partial<SiteFile>);

/** MIME types and extensions: what they are called, how they look, and how browsers show them. */
@Injectable({ providedIn: 'root' })
export class CoreMimetypeUtilsProvider {
  // From one to the other. Nothing when unknown.

  getMimeType(extension: string | undefined): string | undefined {
    return findByExtension(extension)?.mimetype;
  }

  /** The extension of a type. That of the address wins where it fits: a type may have several. */
  getExtension(mimetype: string, url?: string): string | undefined {
    const types = findByMimetype(mimetype);
    const extension = url && this.guessExtensionFromUrl(url);

    return types.find((type) => type.extension === extension)?.extension ?? types[0]?.extension;
  }

  /** The extension of a file name, in small letters. */
  getFileExtension(filename: string): string | undefined {
    return /[^/]\.([a-z\d]+)$/i.exec(filename)?.[1].toLowerCase();
  }

  guessExtensionFromUrl(url: string): string | undefined {
    return this.getFileExtension(CoreUrl.decodeURIComponent(CoreUrl.getLastFileWithoutParams(url)));
  }

  // Groups: "image", "audio", "document" and so on; "web_image" and the like are those that browsers can show.

  getGroupMimeInfo(group: string, field: 'mimetypes' | 'extensions'): string[] {
    const types = typesOfGroup(group);

    return [
      ...new Set(types.map((type) => type[field === 'mimetypes' ? 'mimetype' : 'extension'])),
    ];
  }

  isExtensionInGroup(extension: string | undefined, groups: string[]): boolean {
    return groups.some((group) => typesOfGroup(group).some((type) => type.extension === extension));
  }

  // For people.

  /** The name of a type, as in "Picture (JPG)". */
  getMimetypeDescription(file: string | CoreTypedFile): string {
    const [type] = typeof file === 'string' ? findByMimetype(file) : this.typesOf(file);
    if (type) {
      const kind = Translate.instant(`core.filetype_${type.kind}`);
      return type.kind === 'pdf' ? kind : `${kind} (${type.extension.toUpperCase()})`;
    }

    return typeof file === 'string' ? file : Translate.instant('core.filetype_unknown');
  }

  /** The picture of a file's type. */
  getFileIcon(filename: string): string {
    return iconOf(findByExtension(this.getFileExtension(filename)));
  }

  getMimetypeIcon(mimetype: string): string {
    return iconOf(findByMimetype(mimetype)[0]);
  }

  // In pages.

  /** Whether the type is played rather than read. */
  isStreamedMimetype(mimetype: string): boolean {
    return /^(audio|video)\//.test(mimetype) || findByMimetype(mimetype)[0]?.kind === 'video';
  }

  /** Whether browsers can show the file inside a page. */
  canBeEmbedded(extension: string | undefined): boolean {
    return this.isExtensionInGroup(extension, ['web_image', 'web_audio', 'web_video']);
  }

  /** Markup that shows a picture or plays a sound or a video; an empty text for others. The path replaces its address. */
  getEmbeddedHtml(file: CoreTypedFile, path?: string): string {
    const [type] = this.typesOf(file);
    const address =
      path ?? (CoreUtils.isFileEntry(file) ? CoreFile.getFileEntryURL(file) : file.fileurl);
    if (!address || !this.canBeEmbedded(type?.extension)) {
      return '';
    }

    const isPicture = type.kind === 'image';
    const element = document.createElement(isPicture ? 'img' : type.kind);
    element.setAttribute('src', address);
    element.setAttribute(isPicture ? 'alt' : 'title', nameOf(file));
    if (!isPicture) {
      element.setAttribute('controls', '');
      element.setAttribute('preload', 'metadata');
    }

    return element.outerHTML;
  }

  private typesOf(file: CoreTypedFile): FileType[] {
    const type = findByExtension(this.getFileExtension(nameOf(file)));

    return type ? [type] : 'mimetype' in file ? findByMimetype(file.mimetype ?? '') : [];
  }
}

export const CoreMimetypeUtils = makeSingleton(CoreMimetypeUtilsProvider);

function findByExtension(extension: string | undefined): FileType | undefined {
  return FILE_TYPES.find((type) => type.extension === extension?.toLowerCase());
}

function findByMimetype(text: string): FileType[] {
  const name = text.split(';')[0].trim().toLowerCase();
  const mimetype = OTHER_MIMETYPES[name] ?? name;

  return FILE_TYPES.filter((type) => type.mimetype === mimetype);
}

function nameOf(file: CoreTypedFile): string {
  return 'filename' in file ? file.filename : file.name;
}

function iconOf(type: FileType | undefined): string {
  return `${ICONS_PATH}${type?.kind ?? 'unknown'}.svg`;
}
