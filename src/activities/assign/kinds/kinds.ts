import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from '@/services/delegates/delegate';
import { CoreFileHelper, type CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type {
  AddonModAssignKind,
  AddonModAssignPlugin,
  AddonModAssignPluginData,
} from '../assign.contract';

/** What somebody gave of one kind, as forms change it. */
export interface AssignContent {
  text: string | null;
  files: CoreFormFile[];
}
/** By kind. */
export type AssignContents = Record<string, AssignContent>;

/** A kind of content that people can give in the app. */
export interface AddonModAssignKindHandler extends CoreDelegateHandler {
  /** As in "onlinetext". */
  type: string;
  /** The field in which the site takes it. */
  field: string;
  /** Nothing where nothing is handed in, as with comments. */
  edits?: 'text' | 'files';
  /** Shows it in place of its text and files. It gets `plugin` and `content`. */
  getComponent?(): Type<unknown>;
}

const handler = (
  type: string,
  field: string,
  edits?: AddonModAssignKindHandler['edits'],
): AddonModAssignKindHandler => ({ name: type, type, field, edits, isEnabled: async () => true });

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
      plugins.map(({ type, text = '', files = [] }) => {
        const isText = this.getKind(type)?.edits === 'text';
        const shown = isText ? CoreFileHelper.replacePluginfileUrls(text, files) : text;
        return [type, { text: shown || null, files: isText ? [] : [...files] }];
      }),
    );
  }

  /** The same with what waits on this device. */
  getUnsentContents(
    plugins: AddonModAssignPlugin[],
    data: AddonModAssignPluginData,
    files: CoreFormFile[] = [],
  ): AssignContents {
    const contents = this.getContents(plugins);
    for (const plugin of plugins) {
      const kind = this.getKind(plugin.type);
      const unsent = data[kind?.field ?? ''] as { text: string } | undefined;
      if (kind?.edits === 'files') {
        contents[plugin.type] = { text: null, files: [...files] };
      } else if (unsent) {
        const text = CoreFileHelper.replacePluginfileUrls(unsent.text, plugin.files ?? []);
        contents[plugin.type] = { text: text || null, files: [] };
      }
    }

    return contents;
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
      const kind = this.getKind(type);
      const content = contents[type];
      if (kind?.edits === 'text') {
        const text = CoreFileHelper.restorePluginfileUrls(content.text ?? '', ownFiles);
        plugindata[kind.field] = { text, format: 1 };
      } else if (kind?.edits === 'files') {
        filesField = kind.field;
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

export const isEmpty = (contents: AssignContents) =>
  Object.values(contents).every(({ text, files }) => !text && !files.length);

/** Whether they say the same, be it in copies of files. */
export async function isSameContent(
  one: AssignContents,
  other: AssignContents,
  siteId: string,
): Promise<boolean> {
  const types = [...new Set([...Object.keys(one), ...Object.keys(other)])];
  const files = (contents: AssignContents) => types.flatMap((type) => contents[type]?.files ?? []);

  return (
    types.every((type) => (one[type]?.text ?? null) === (other[type]?.text ?? null)) &&
    CoreFileUploader.haveSameContents(files(one), files(other), siteId)
  );
}
