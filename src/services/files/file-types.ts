/** The kinds of files that pickers and lists tell apart. */
export type FileKind =
  | 'image'
  | 'audio'
  | 'video'
  | 'document'
  | 'spreadsheet'
  | 'presentation'
  | 'archive'
  | 'text'
  | 'code'
  | 'pdf';

interface TypeGroup {
  /** The picture in `assets/img/files`, and the name in texts: "core.filetype_image". */
  kind: FileKind;
  /** MIME types by extension. The first extension of a type is the usual one. */
  types: Record<string, string>;
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';
const OPEN_DOCUMENT = 'application/vnd.oasis.opendocument';

const GROUPS: TypeGroup[] = [
  {
    kind: 'image',
    types: {
      jpg: 'image/jpeg',
      jpeg: 'image/jpeg',
      jpe: 'image/jpeg',
      png: 'image/png',
      gif: 'image/gif',
      webp: 'image/webp',
      avif: 'image/avif',
      svg: 'image/svg+xml',
      bmp: 'image/bmp',
      ico: 'image/x-icon',
      heic: 'image/heic',
      heif: 'image/heif',
      tiff: 'image/tiff',
      tif: 'image/tiff',
    },
  },
  {
    kind: 'audio',
    types: {
      mp3: 'audio/mpeg',
      m4a: 'audio/mp4',
      aac: 'audio/aac',
      ogg: 'audio/ogg',
      oga: 'audio/ogg',
      opus: 'audio/opus',
      wav: 'audio/wav',
      weba: 'audio/webm',
      flac: 'audio/flac',
      amr: 'audio/amr',
      wma: 'audio/x-ms-wma',
    },
  },
  {
    kind: 'video',
    types: {
      mp4: 'video/mp4',
      m4v: 'video/mp4',
      webm: 'video/webm',
      ogv: 'video/ogg',
      mov: 'video/quicktime',
      mpg: 'video/mpeg',
      mpeg: 'video/mpeg',
      '3gp': 'video/3gpp',
      avi: 'video/x-msvideo',
      mkv: 'video/x-matroska',
      wmv: 'video/x-ms-wmv',
      m3u8: 'application/x-mpegurl',
    },
  },
  { kind: 'pdf', types: { pdf: 'application/pdf' } },
  {
    kind: 'document',
    types: {
      docx: `${OFFICE}.wordprocessingml.document`,
      doc: 'application/msword',
      odt: `${OPEN_DOCUMENT}.text`,
      rtf: 'application/rtf',
      epub: 'application/epub+zip',
      pages: 'application/vnd.apple.pages',
    },
  },
  {
    kind: 'spreadsheet',
    types: {
      xlsx: `${OFFICE}.spreadsheetml.sheet`,
      xls: 'application/vnd.ms-excel',
      ods: `${OPEN_DOCUMENT}.spreadsheet`,
      csv: 'text/csv',
      numbers: 'application/vnd.apple.numbers',
    },
  },
  {
    kind: 'presentation',
    types: {
      pptx: `${OFFICE}.presentationml.presentation`,
      ppt: 'application/vnd.ms-powerpoint',
      ppsx: `${OFFICE}.presentationml.slideshow`,
      odp: `${OPEN_DOCUMENT}.presentation`,
      key: 'application/vnd.apple.keynote',
    },
  },
  {
    kind: 'archive',
    types: {
      zip: 'application/zip',
      h5p: 'application/zip.h5p',
      rar: 'application/vnd.rar',
      '7z': 'application/x-7z-compressed',
      tar: 'application/x-tar',
      gz: 'application/gzip',
    },
  },
  {
    kind: 'text',
    types: { txt: 'text/plain', md: 'text/markdown', vtt: 'text/vtt', srt: 'application/x-subrip' },
  },
  {
    kind: 'code',
    types: {
      html: 'text/html',
      htm: 'text/html',
      xhtml: 'application/xhtml+xml',
      css: 'text/css',
      js: 'text/javascript',
      json: 'application/json',
      xml: 'application/xml',
      py: 'text/x-python',
      java: 'text/x-java-source',
      c: 'text/x-c',
      cpp: 'text/x-c++src',
    },
  },
];

export interface FileType {
  extension: string;
  mimetype: string;
  kind: FileKind;
}

/** All types that the app knows by name. */
export const FILE_TYPES: FileType[] = GROUPS.flatMap(({ kind, types }) =>
  Object.entries(types).map(([extension, mimetype]) => ({ extension, mimetype, kind })),
);

/** Other names under which servers and browsers know a type. */
export const OTHER_MIMETYPES: Record<string, string> = {
  'application/x-javascript': 'text/javascript',
  'application/javascript': 'text/javascript',
  'application/x-rar-compressed': 'application/vnd.rar',
  'application/x-zip-compressed': 'application/zip',
  'application/vnd.apple.mpegurl': 'application/x-mpegurl',
  'audio/mp3': 'audio/mpeg',
  'audio/x-m4a': 'audio/mp4',
  'audio/x-wav': 'audio/wav',
  'image/jpg': 'image/jpeg',
  'text/xml': 'application/xml',
};

/** What browsers show or play by themselves. */
const WEB_EXTENSIONS: Partial<Record<FileKind, string[]>> = {
  image: ['jpg', 'jpeg', 'jpe', 'png', 'gif', 'webp', 'avif', 'svg', 'bmp', 'ico'],
  audio: ['mp3', 'm4a', 'aac', 'ogg', 'oga', 'opus', 'wav', 'weba', 'flac'],
  video: ['mp4', 'm4v', 'webm', 'ogv', 'mov'],
};

/** The types of a group as sites name it: "image", "web_image" for what browsers can show, "document" and so on. */
export function typesOfGroup(group: string): FileType[] {
  const kind = group.replace(/^web_/, '') as FileKind;
  const extensions = group.startsWith('web_') ? WEB_EXTENSIONS[kind] : undefined;

  return FILE_TYPES.filter(
    (type) =>
      (type.kind === kind || (group === 'document' && type.kind === 'pdf')) &&
      (!group.startsWith('web_') || extensions?.includes(type.extension)),
  );
}
