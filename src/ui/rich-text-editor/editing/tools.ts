/*
 * Describes the editor's buttons as a list of plain objects, with the commands behind them. A tool
 * holds no state: what it does and whether it is active, shown or possible is worked out from the
 * editor it is given. Most commands are chains that return the focus to the text and take effect
 * with run(). Links and pictures first ask in a dialog and start their chain after the answer,
 * because a chain works on the state it began with.
 */
import type { Editor } from '@tiptap/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { createInert } from '../parse-markup';

/** One button above the keyboard. Its text is "core.editor." with its name. */
export interface EditorTool {
  name: string;
  icon: string;
  /** Whether the icon shows a direction, which is the other one in some languages. */
  isDirected?: boolean;
  /**
   * Chains answer at once, the tools that ask return a promise.
   */
  run(editor: Editor): unknown;
  /** For those that switch something on and off. */
  isActive?(editor: Editor): boolean;
  /** Others are always there. */
  isShown?(editor: Editor): boolean;
  /**
   * Asked through can(), which tries a command without changing the text.
   */
  isPossible?(editor: Editor): boolean;
}

/**
 * True only for the selection of the moment, so it must be asked again after each move of the
 * cursor.
 */
const isInList = (editor: Editor) => editor.isActive('listItem');
const isInTable = (editor: Editor) => editor.isActive('table');

const createStyleTool = (name: 'bold' | 'italic', icon: string): EditorTool => ({
  name,
  icon,
  run: (editor) => editor.chain().focus().toggleMark(name).run(),
  isActive: (editor) => editor.isActive(name),
});

/**
 * Both headings are one node type and differ by their tag, so in an h3 only the first is active,
 * and the second turns it into an h4.
 */
const createHeadingTool = (name: string, tag: string): EditorTool => {
  const isActive = (editor: Editor) => editor.isActive('heading', { tag });

  return {
    name,
    icon: 'fas-heading',
    run: (editor) =>
      isActive(editor)
        ? editor.chain().focus().setNode('paragraph', { tag: null }).run()
        : editor.chain().focus().setNode('heading', { tag }).run(),
    isActive,
  };
};

const createListTool = (name: 'bulletList' | 'orderedList', icon: string): EditorTool => ({
  name: name.toLowerCase(),
  icon,
  run: (editor) => editor.chain().focus().toggleList(name, 'listItem').run(),
  isActive: (editor) => editor.isActive(name),
});

/** The page begins with the headings of the app, so those of a text come third. */
export const EDITOR_TOOLS: EditorTool[] = [
  createStyleTool('bold', 'fas-bold'),
  createStyleTool('italic', 'fas-italic'),
  createHeadingTool('heading', 'h3'),
  createHeadingTool('subheading', 'h4'),
  createListTool('bulletList', 'fas-list-ul'),
  createListTool('orderedList', 'fas-list-ol'),
  {
    name: 'indent',
    icon: 'fas-indent',
    isDirected: true,
    run: (editor) => editor.chain().focus().sinkListItem('listItem').run(),
    isShown: isInList,
    // An item moves under the one before it, so the first of a list can't.
    isPossible: (editor) => editor.can().sinkListItem('listItem'),
  },
  {
    name: 'outdent',
    icon: 'fas-outdent',
    isDirected: true,
    // On the outermost level this takes the item out of the list.
    run: (editor) => editor.chain().focus().liftListItem('listItem').run(),
    isShown: isInList,
  },
  { name: 'link', icon: 'fas-link', run: editLink, isActive: (editor) => editor.isActive('link') },
  { name: 'picture', icon: 'fas-image', run: addPicture },
  {
    name: 'table',
    icon: 'fas-table',
    run: (editor) => editor.chain().focus().insertTable({ rows: 3, cols: 2 }).run(),
    isShown: (editor) => !isInTable(editor),
  },
  {
    name: 'addrow',
    icon: 'faz-table-row-add',
    // A row without a section of its own is written into that of the row above.
    run: (editor) => editor.chain().focus().addRowAfter().run(),
    isShown: isInTable,
  },
  {
    name: 'addcolumn',
    icon: 'faz-table-column-add',
    isDirected: true,
    run: (editor) => editor.chain().focus().addColumnAfter().run(),
    isShown: isInTable,
  },
  {
    name: 'deleterow',
    icon: 'faz-table-row-delete',
    // Does nothing when the selection covers every row; the whole table has its own tool.
    run: (editor) => editor.chain().focus().deleteRow().run(),
    isShown: isInTable,
  },
  {
    name: 'deletecolumn',
    icon: 'faz-table-column-delete',
    isDirected: true,
    run: (editor) => editor.chain().focus().deleteColumn().run(),
    isShown: isInTable,
  },
  {
    name: 'deletetable',
    icon: 'fas-trash',
    run: (editor) => editor.chain().focus().deleteTable().run(),
    isShown: isInTable,
  },
  {
    name: 'clearformatting',
    icon: 'fas-text-slash',
    // Links are marks and go too, while headings and lists stay.
    run: (editor) => editor.chain().focus().unsetAllMarks().run(),
  },
  {
    name: 'undo',
    icon: 'fas-arrow-rotate-left',
    run: (editor) => editor.chain().focus().undo().run(),
    // Nothing is left to undo after setText, which starts a new state.
    isPossible: (editor) => editor.can().undo(),
  },
  {
    name: 'redo',
    icon: 'fas-arrow-rotate-right',
    run: (editor) => editor.chain().focus().redo().run(),
    isPossible: (editor) => editor.can().redo(),
  },
];

/** Asks for the address of a link. An empty one removes it. */
async function editLink(editor: Editor): Promise<void> {
  const former: Record<string, string> = editor.getAttributes('link')['attributes'] ?? {};
  const entered = await ask('link', 'linkaddress', { type: 'url', value: former['href'] });
  // Giving up changes nothing, unlike an empty answer, which removes the link below.
  if (entered === undefined) {
    return;
  }

  const href = completeAddress(entered);
  // With the cursor inside a link, the whole link is changed. The document stays as it is until
  // run().
  const chain = editor.chain().focus().extendMarkRange('link');
  if (!entered) {
    chain.unsetMark('link').run();
  } else if (!CoreUrl.isAllowed(href, 'link')) {
    await CoreDomUtils.showErrorModal('core.login.invalidurl', true);
  } else {
    // Other attributes of the former link, such as a title, stay; only href is replaced.
    const link = { type: 'link', attrs: { tag: 'a', attributes: { ...former, href } } };
    if (editor.state.selection.empty && !editor.isActive('link')) {
      chain.insertContent({ type: 'text', text: entered, marks: [link] }).run();
    } else {
      chain.setMark('link', link.attrs).run();
    }
  }
}

/** Asks where a picture is, and what those read who can't see it. */
async function addPicture(editor: Editor): Promise<void> {
  const entered = await ask('picture', 'pictureaddress', { type: 'url' });
  if (!entered) {
    return;
  }

  // Going through an element escapes quotes in the address and the description.
  const picture = createInert('img') as HTMLImageElement;
  const src = completeAddress(entered);
  if (!CoreUrl.isAllowed(src, 'frame')) {
    await CoreDomUtils.showErrorModal('core.login.invalidurl', true);
    return;
  }
  picture.setAttribute('src', src);
  // Giving up here still inserts the picture, with an empty description.
  picture.setAttribute('alt', (await ask('picture', 'picturedescription', { type: 'text' })) ?? '');
  editor
    .chain()
    .focus()
    .insertContent({ type: 'kept', attrs: { html: picture.outerHTML } })
    .run();
}

/** Answers what was written, or nothing when the person gave up. The texts are keys after "core.editor.". */
async function ask(
  header: string,
  message: string,
  { type, value = '' }: { type: 'text' | 'url'; value?: string },
): Promise<string | undefined> {
  const placeholder = type === 'url' ? 'https://' : undefined;
  const answer = await CoreUtils.ignoreErrors(
    CoreDomUtils.showConfirm<string>(
      Translate.instant(`core.editor.${message}`),
      Translate.instant(`core.editor.${header}`),
      undefined,
      undefined,
      { inputs: [{ type, placeholder, value }] },
    ),
  );

  // Spaces alone become an empty answer, but undefined stays undefined, as editLink tells the two
  // apart.
  return answer?.trim();
}

/**
 * What starts with a scheme, a slash or a hash stays as it is, like "mailto:" or "#top".
 */
const completeAddress = (address: string) =>
  /^([a-z][a-z\d+.-]*:|[/#])/i.test(address) ? address : `https://${address}`;
