import { Editor } from '@tiptap/core';
import { EditorState, Selection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

import type { SiteFileOwner } from '../../external-content/site-file';
import { withoutFileKeys } from '../../format-text/copied-contents';
import { cleanPasted } from './clean-pasted';
import { createDocumentModel } from './document-model';
import { MarkupDocument } from './markup-document';
import { EDITOR_TOOLS } from './tools';

/** The tools stand over the end of the text: what is written must not hide behind them. */
const ROOM = { top: 8, right: 0, bottom: 72, left: 0 };

export interface TextEditingOptions {
  owner: SiteFileOwner;
  label: string;
  /** Somebody has changed the text. */
  onChange(html: string): void;
  /** The cursor is in another place, or the text has changed. */
  onMove(): void;
  onLeave(): void;
}

/** Edits one text inside the page. Loaded when the first text is edited. */
export class TextEditing {
  readonly tools = EDITOR_TOOLS;
  readonly editor: Editor;

  private readonly markup: MarkupDocument;
  /** The text as it was given, and as it is written without any change. */
  private given = '';
  private unchanged = '';
  private last = '';

  constructor(place: HTMLElement, { owner, label, ...listeners }: TextEditingOptions) {
    // It looks like the text that others will read.
    const text = place.appendChild(document.createElement('core-format-text'));
    this.editor = new Editor({
      element: { mount: text },
      extensions: createDocumentModel(owner),
      editorProps: {
        attributes: { 'aria-label': label, 'aria-multiline': 'true', role: 'textbox' },
        scrollMargin: ROOM,
        scrollThreshold: ROOM,
        transformPastedHTML: cleanPasted,
        transformPastedText: withoutFileKeys,
        handleDOMEvents: {
          keydown(view, event) {
            keepJumps(view);
            // The key leads on to the tools, as in every other field.
            return event.key === 'Tab';
          },
        },
      },
      onUpdate: () => this.tellChange(listeners.onChange),
      onTransaction: () => listeners.onMove(),
      onBlur: () => listeners.onLeave(),
    });
    this.markup = new MarkupDocument(this.editor.schema);
    this.editor.view.setProps({ clipboardSerializer: this.markup.serializer });
  }

  get isEmpty(): boolean {
    return this.editor.isEmpty;
  }

  /** Whether there is any word in it: the quick answer while somebody writes. */
  get hasWords(): boolean {
    return !!this.editor.state.doc.textContent.trim();
  }

  /** Shows another text. It can't be undone: the former one belonged to somebody else. */
  setText(html: string): void {
    const doc = this.markup.read(html);
    this.given = html;
    this.unchanged = this.last = this.markup.write(doc);
    const { state, view } = this.editor;
    // Whoever writes there goes on at its end.
    const selection = view.hasFocus() ? Selection.atEnd(doc) : undefined;
    view.updateState(EditorState.create({ doc, selection, plugins: state.plugins }));
  }

  /** Puts the cursor at the end of the text, behind the spaces and line ends that somebody has typed there. */
  focus(typed = ''): void {
    const { state, view, commands } = this.editor;
    view.dispatch(state.tr.setSelection(Selection.atEnd(state.doc)));
    for (const character of typed) {
      if (character === '\n') {
        commands.enter();
      } else {
        view.dispatch(view.state.tr.insertText(character));
      }
    }
    view.focus();
  }

  setEditable(isEditable: boolean): void {
    this.editor.setEditable(isEditable, false);
  }

  destroy(): void {
    this.editor.destroy();
  }

  private tellChange(onChange: (html: string) => void): void {
    const written = this.markup.write(this.editor.state.doc);
    if (written !== this.last) {
      this.last = written;
      onChange(written === this.unchanged ? this.given : written);
    }
  }
}

/**
 * For a moment after the text got the focus, the library takes a cursor at its beginning for a fault of the browser, and puts it
 * back. Whoever presses a key has jumped there themselves.
 */
function keepJumps(view: EditorView): void {
  (view as object as { input: { lastFocus: number } }).input.lastFocus = 0;
}
