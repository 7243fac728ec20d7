/*
 * Checks that course markup survives the way into the editor's document and back. Each sample is
 * read by a fresh MarkupDocument and written by the same one, in one test untouched and in another
 * after an edit. Untouched texts must match to the letter; edited ones are compared by their
 * parts, since changed blocks are built anew.
 */
import { getSchema } from '@tiptap/core';
import { EditorState } from '@tiptap/pm/state';

import { createDocumentModel } from './document-model';
import { MarkupDocument } from './markup-document';

/** Course texts as sites hold them. None of the elements may get lost when somebody writes beside or into them. */
const TEXTS: Record<string, string> = {
  paragraphs: '<p class="lead" dir="ltr">One <b>two</b> <em>three</em>.</p>\n<p>Four&nbsp;five</p>',
  'plain text': 'Only words, with a &lt; b',
  'text between blocks': 'First<p>Second</p>Third <i>line</i><br>\n<h4 id="x">Fourth</h4>',
  lists:
    '<ul><li>One</li><li><p>Two</p><ol start="3" type="a"><li value="4">Deep</li></ol></li></ul>',
  'nested list after text': '<ol><li>One<ul><li>Deep</li></ul></li></ol>',
  table:
    '<table class="generaltable" border="1"><caption>Week</caption><colgroup><col style="width: 30%"><col></colgroup>' +
    '<thead class="head"><tr><th scope="col">Day</th><th>Task</th></tr></thead>' +
    '<tbody><tr class="r0"><td colspan="2"><p>Read</p><ul><li>page 1</li></ul></td></tr></tbody>' +
    '<tfoot><tr><td>Sum</td><td>1</td></tr></tfoot></table>',
  pictures:
    '<p><a href="https://school.example/x"><img src="https://school.example/a.png" alt="A" class="img-fluid" width="20"></a> A cell</p>',
  players:
    '<p>See</p><div class="video" style="position: relative"><iframe src="https://video.example/1" allowfullscreen=""></iframe></div>' +
    '<video controls=""><source src="/pluginfile.php/1/a.mp4">No video</video>',
  formulas: '<p>The area is \\(\\pi r^2\\), and $$x &lt; y$$ <math><mi>x</mi></math></p>',
  code: '<pre class="code"><code class="language-js">if (a &lt; b) {\n    <span class="k">go</span>();\n}</code></pre>',
  boxes:
    '<section data-region="a"><div class="row"><div class="col">Left</div><div class="col"><p>Right</p></div></div></section>',
  quotation:
    '<blockquote cite="x">Said<footer>Somebody</footer></blockquote><hr class="wide"><dl><dt>A</dt><dd>B</dd></dl>',
  'what nobody knows':
    '<p>Before <x-quiz mode="fast"><b>1</b></x-quiz> and <i class="fa fa-star"></i><a id="here"></a></p>' +
    '<details open=""><summary>More</summary>Text</details><ul><p>odd</p></ul>',
  styles:
    '<p><span style="color: red">red <sub>1</sub><mark>m</mark></span> <font color="blue">b</font><u>u</u><s>s</s></p>',
  comments:
    '<!-- a --><p>One <!-- b -->two</p><!-- c -->\n<ul><!-- d --><li>Three</li></ul>' +
    '<table><colgroup><col></colgroup><!-- e --><tbody><tr><!-- f --><td>Four</td></tr></tbody></table>' +
    '<div><p>Five</p><hr><!-- g --></div>',
  'unsafe parts': '<p onclick="go()" @click="x">a</p><p onclick="go()">b</p><script>1 < 2</script>',
};

const schema = getSchema(createDocumentModel({}));

/**
 * The reader comes back with the document, as it alone remembers the source of each block. Another
 * one would write them all anew.
 */
function open(html: string) {
  const markup = new MarkupDocument(schema);
  const doc = markup.read(html);

  return { markup, doc };
}

/** Markup as a sorted list of its elements and its text: rewriting may change the order of nested styles. */
function partsOf(html: string): string[] {
  // The body tag in front keeps a leading script out of the head. Clones without children leave
  // each element as its tag and attributes, and repeated ones stay in the list, so losing one of
  // two equal cells shows.
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  return [
    body.textContent.replace(/\s+/g, ''),
    ...(html.match(/<!--.*?-->/g) ?? []).sort(),
    ...Array.from(
      body.querySelectorAll('*'),
      (element) => (element.cloneNode() as Element).outerHTML,
    ).sort(),
  ];
}

describe.each(Object.entries(TEXTS))('%s', (_, html) => {
  it('stay as they came', () => {
    const { markup, doc } = open(html);
    expect(markup.write(doc)).toBe(html);
  });

  it('keep all that they consist of when every text in them is changed', () => {
    const { markup, doc } = open(html);
    const { tr } = EditorState.create({ doc });
    // One past the start of a text node is behind its first character, so the plus takes the marks
    // of that text and not of the one before. Text in kept parts is an attribute and isn't
    // visited.
    const places: number[] = [];
    doc.descendants((node, position) => {
      if (node.isText) {
        places.push(position + 1);
      }
    });
    // From the end to the beginning, as each plus moves what follows: with places 2 and 6,
    // starting at 2 would push the other to 7.
    places.reverse().forEach((place) => tr.insertText('+', place));

    const written = markup.write(tr.doc);
    expect(partsOf(written.replaceAll('+', ''))).toEqual(partsOf(html));
    expect(written.match(/\+/g)?.length ?? 0).toBe(places.length);
  });
});

it('keeps lines apart that had no element of their own', () => {
  const { markup, doc } = open('one two<p>three</p>four');
  // The first text begins at 1, so 4 is behind "one". Both halves are bare neighbours then and get
  // a p each; "four" has none beside it and stays bare.
  const split = EditorState.create({ doc }).tr.split(4);
  expect(markup.write(split.doc)).toBe('<p>one</p><p> two</p><p>three</p>four');

  // 9 to 16 is the whole paragraph "three": five letters and its two borders. Without it, the bare
  // lines meet.
  const joined = EditorState.create({ doc }).tr.delete(9, 16);
  expect(markup.write(joined.doc)).toBe('<p>one two</p><p>four</p>');
});

it('can edit nearly everything that courses consist of', () => {
  const kept = Object.entries(TEXTS).flatMap(([name, html]) => {
    const { doc } = open(html);
    return [...doc.children].filter((child) => child.type.name === 'keptBlock').map(() => name);
  });
  expect(kept).toEqual(['quotation', 'what nobody knows', 'what nobody knows', 'unsafe parts']);
});
