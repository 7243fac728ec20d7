/** The text of one section, or of the whole page without one. */
interface WrittenPart {
  section: string;
  content: string;
}

/** A page as the site showed it last, with what was written there since. */
export function withParts(page: string, parts: WrittenPart[]): string {
  return parts.reduce(
    (content, part) => (part.section ? withSection(content, part) : part.content),
    page,
  );
}

function withSection(page: string, { section, content }: WrittenPart): string {
  const { body } = new DOMParser().parseFromString(page, 'text/html');
  const headings = [...body.querySelectorAll('h1, h2, h3, h4, h5, h6')];
  const titles = headings.map(titleOf);
  const names = titles.map((title, index) => {
    const count = titles.slice(0, index).filter((other) => other === title).length;

    return count ? `${title} (${count + 1})` : title;
  });
  const index = names.indexOf(section);
  const heading = headings[index];
  if (!heading) {
    return page;
  }
  // Sections below it are a part of it.
  const next = headings.slice(index + 1).find(({ tagName }) => tagName <= heading.tagName);
  const range = body.ownerDocument.createRange();
  range.setStartBefore(heading);
  if (next) {
    range.setEndBefore(next);
  } else {
    range.setEndAfter(body.lastChild!);
  }
  range.deleteContents();
  range.insertNode(range.createContextualFragment(content));

  return body.innerHTML;
}

/** The site adds a link to the editor. */
function titleOf(heading: Element): string {
  const copy = heading.cloneNode(true) as Element;
  copy.querySelector('.wiki_edit_section')?.remove();

  return copy.textContent!.replace(/\s+/g, ' ').trim();
}
