import { CoreUtils } from '@/services/util/utils';
import { CoreEditorDrafts, type EditorDraftKey } from '@/ui/rich-text-editor/drafts';

/** Keeps what stands in the box of a talk until the site has it, whatever happens to the page or the browser. */
export class TextDraft {
  /** Nothing until it was read. */
  private kept?: string;

  constructor(private readonly key: EditorDraftKey) {}

  /** What a page has left that is gone. Answers it once. */
  async read(): Promise<string> {
    if (this.kept !== undefined) {
      return '';
    }
    const draft = await CoreUtils.ignoreErrors(CoreEditorDrafts.read(this.key));
    this.kept = draft?.text ?? '';

    return this.kept;
  }

  /** What another tab has made of it since; nothing while it is as it was. */
  async readAgain(): Promise<string | undefined> {
    const former = this.kept;
    const draft = await CoreEditorDrafts.read(this.key);
    this.kept = draft?.text ?? '';

    return this.kept === former ? undefined : this.kept;
  }

  keep(text: string): void {
    if (this.kept === undefined || text === this.kept) {
      return;
    }
    this.kept = text;
    if (text) {
      CoreEditorDrafts.save(this.key, text, '');
    } else {
      CoreEditorDrafts.delete(this.key);
    }
  }
}
