import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '@/services/delegates/delegate';
import { CoreFileHelper, type CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type {
  AddonModAssignKind,
  AddonModAssignOwnData,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
} from '../assign.contract';

/** What somebody gave of one kind, as forms change it. */
export interface AssignContent {
  text: string | null;
  files: CoreFormFile[];
  /** Of a kind with data of its own. It is kept and sent whether or not its handler is there. */
  data?: AddonModAssignOwnData;
}
/** By kind. */
export type AssignContents = Record<string, AssignContent>;

/** A kind of content that people can give in the app. */
export interface AddonModAssignKindHandler extends CoreDelegateHandler {
  /** As in "onlinetext". */
  type: string;
  /** The field in which the site takes its text or its files. */
  field?: string;
  /** Nothing where nothing is handed in, as with comments. */
  edits?: 'text' | 'files';
  /**
   * For a kind with data of its own: shows it, and with `edit` changes it. It gets `assign`, `plugin`, `value` and `edit`,
   * and tells each new value by its output `valueChange`.
   */
  getComponent?(): Type<unknown> | Promise<Type<unknown>>;
}

const handler = (
  type: string,
  field: string,
  edits?: AddonModAssignKindHandler['edits'],
): AddonModAssignKindHandler => ({ name: type, type, field, edits, isEnabled: async () => true });

const dataField = (type: string) => `${type}_data`;

/** What the delegates for submissions and for feedback have in common. */
abstract class KindDelegate extends CoreDelegate<AddonModAssignKindHandler> {
  constructor(name: string, handlers: AddonModAssignKindHandler[]) {
    super(name, 'type');
    handlers.forEach((each) => this.registerHandler(each));
  }

  getKind(type: string): AddonModAssignKindHandler | undefined {
    return this.getHandler(type);
  }

  /** The names of the kinds that can't be given in the app. */
  getUnsupported(kinds: AddonModAssignKind[]): string[] {
    return kinds.filter(({ type }) => !this.getKind(type)).map(({ name }) => name);
  }

  /** What the site has. */
  getContents(plugins: AddonModAssignPlugin[]): AssignContents {
    return Object.fromEntries(
      plugins.map(({ type, text = '', files = [], data }) => {
        const isText = this.getKind(type)?.edits === 'text';
        const shown = isText ? CoreFileHelper.replacePluginfileUrls(text, files) : text;
        return [
          type,
          { text: shown || null, files: isText ? [] : [...files], ...(data && { data }) },
        ];
      }),
    );
  }

  /** The same with what waits on this device. */
  getUnsentContents(
    plugins: AddonModAssignPlugin[],
    data: AddonModAssignPluginData,
    files: CoreFormFile[] = [],
  ): AssignContents {
    const contents = this.getContents(this.withData(plugins, data));
    for (const { type } of plugins) {
      if (this.getKind(type)?.edits === 'files') {
        contents[type].files = files;
      }
    }

    return contents;
  }

  /** What the site will tell of each kind, once it has this. */
  withData(
    plugins: AddonModAssignPlugin[],
    data: AddonModAssignPluginData,
    files: SiteFile[] = [],
  ): AddonModAssignPlugin[] {
    return plugins.map((plugin) => {
      const { field = '', edits } = this.getKind(plugin.type) ?? {};
      const own = data[dataField(plugin.type)] as AddonModAssignOwnData | undefined;
      const written = data[field] as { text: string } | undefined;
      if (own) {
        return { ...plugin, data: own };
      }

      return edits === 'files'
        ? { ...plugin, files }
        : { ...plugin, text: written?.text ?? plugin.text };
    });
  }

  /** What goes to the site. Files go by themselves, in the field of their kind. */
  toData(
    plugins: AddonModAssignPlugin[],
    contents: AssignContents,
  ): { plugindata: AddonModAssignPluginData; filesField?: string; files: CoreFormFile[] } {
    const plugindata: AddonModAssignPluginData = {};
    let filesField: string | undefined;
    const files: CoreFormFile[] = [];
    for (const { type, files: ownFiles = [] } of plugins) {
      const { field = type, edits } = this.getKind(type) ?? {};
      const content = contents[type];
      if (content?.data) {
        plugindata[dataField(type)] = content.data;
      } else if (edits === 'text') {
        const text = CoreFileHelper.restorePluginfileUrls(content.text ?? '', ownFiles);
        plugindata[field] = { text, format: 1 };
      } else if (edits === 'files') {
        filesField = field;
        files.push(...content.files);
      }
    }

    return { plugindata, filesField, files };
  }
}

/** The kinds of content that people can hand in. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionDelegateService extends KindDelegate {
  constructor() {
    super('AddonModAssignSubmissionDelegate', [
      handler('onlinetext', 'onlinetext_editor', 'text'),
      handler('file', 'files_filemanager', 'files'),
      // People write them below the work, whenever they like.
      handler('comments', ''),
    ]);
  }
}

export const AddonModAssignSubmissionDelegate = makeSingleton(
  AddonModAssignSubmissionDelegateService,
);

/** The kinds of feedback that those who grade can give. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignFeedbackDelegateService extends KindDelegate {
  constructor() {
    super('AddonModAssignFeedbackDelegate', [
      handler('comments', 'assignfeedbackcomments_editor', 'text'),
    ]);
  }
}

export const AddonModAssignFeedbackDelegate = makeSingleton(AddonModAssignFeedbackDelegateService);

/** The words and numbers in a kind's own data. */
const valuesOf = (data: unknown): string[] =>
  data && typeof data === 'object'
    ? Object.values(data).flatMap(valuesOf)
    : [data === false ? '' : String(data ?? '').trim()].filter((value) => value);

/** A kind's own data as markup, for where its handler can't show it. */
export const describeData = (data: unknown): string =>
  Object.entries(data ?? {})
    .filter(([, value]) => valuesOf(value).length)
    .map(([name, value]) => `${name}: ${valuesOf(value).join(', ')}`)
    .map((line) => `<p>${line.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</p>`)
    .join('');

/** What goes to the site, as markup in which people can read it again. */
export const describeFields = (plugindata: AddonModAssignPluginData): string =>
  Object.entries(plugindata)
    .map(([field, value]) =>
      field.endsWith(dataField(''))
        ? describeData(value)
        : ((value as { text?: string }).text ?? ''),
    )
    .join('');

export const isGiven = (content?: AssignContent): boolean =>
  !!(content?.text || content?.files.length || valuesOf(content?.data).length);

export const isEmpty = (contents: AssignContents) => !Object.values(contents).some(isGiven);

/** Whether they say the same, apart from their files. */
export const saysTheSame = (one?: AssignContent, other?: AssignContent): boolean =>
  one?.data || other?.data
    ? JSON.stringify(one?.data) === JSON.stringify(other?.data)
    : (one?.text ?? null) === (other?.text ?? null);

/** Whether they say the same, be it in copies of files. */
export async function isSameContent(
  one: AssignContents,
  other: AssignContents,
  siteId: string,
): Promise<boolean> {
  const types = [...new Set([...Object.keys(one), ...Object.keys(other)])];
  const files = (contents: AssignContents) => types.flatMap((type) => contents[type]?.files ?? []);

  return (
    types.every((type) => saysTheSame(one[type], other[type])) &&
    CoreFileUploader.haveSameContents(files(one), files(other), siteId)
  );
}
