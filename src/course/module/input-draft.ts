import { CoreUtils } from '@/services/util/utils';
import { CoreEditorDrafts, type EditorDraftKey } from '@/ui/rich-text-editor/drafts';

/** Keeps what somebody fills in until it was saved or given up, whatever happens to the page or the browser. */
export class InputDraft {
  private isRead = false;
  /** What was saved when the person began; as JSON, like the draft. */
  private original = '';
  /** The draft with its original as they are stored. */
  private stored = '';

  constructor(private readonly getKey: () => EditorDraftKey) {}

  /** What was begun on a page that is gone. Answers it once, and not when something else was saved since. */
  async read<Input>(saved: Input): Promise<Input | undefined> {
    this.original = JSON.stringify(saved);
    if (this.isRead) {
      return undefined;
    }
    const draft = await CoreUtils.ignoreErrors(CoreEditorDrafts.read(this.getKey()));
    this.isRead = true;
    this.stored = draft ? draft.original + draft.text : '';

    return draft?.original === this.original ? (JSON.parse(draft.text) as Input) : undefined;
  }

  /** For each change; nothing when there is nothing to keep. */
  follow(input: unknown): void {
    const text = input === undefined ? '' : JSON.stringify(input);
    const toStore = text && this.original + text;
    if (!this.isRead || toStore === this.stored) {
      return;
    }
    this.stored = toStore;
    if (text) {
      CoreEditorDrafts.save(this.getKey(), text, this.original);
    } else {
      CoreEditorDrafts.delete(this.getKey());
    }
  }

  /** What was begun is given up. */
  end(): void {
    if (this.stored) {
      CoreEditorDrafts.delete(this.getKey());
    }
  }
}
