import { html } from '../core/html.ts';

/** A heading with all that stands below it. */
interface Section {
  level: number;
  title: string;
  /** The title or, where others above have the same, with its number: "Monday (2)". */
  name: string;
  start: number;
  end: number;
}

/** The sections of a page. Those below others are a part of them, too. */
export function sectionsOf(content: string): Section[] {
  const headings = [...content.matchAll(/<h([1-6])\b[^>]*>(.*?)<\/h\1>/gis)].map((match) => ({
    level: Number(match[1]),
    title: plainText(match[2]),
    start: match.index,
  }));

  return headings.map((heading, index) => {
    const { title } = heading;
    const next = headings.slice(index + 1).find(({ level }) => level <= heading.level);
    const count = headings.slice(0, index).filter((other) => other.title === title).length;
    const name = count ? `${title} (${count + 1})` : title;

    return { ...heading, name, end: next?.start ?? content.length };
  });
}

/** The text of a section, or of the whole page without one; nothing when there is no such section. */
export function partOf(content: string, section: string): string | undefined {
  if (!section) {
    return content;
  }
  const found = sectionsOf(content).find(({ name }) => name === section);

  return found && content.slice(found.start, found.end);
}

export function replacePart(content: string, section: string, part: string): string {
  const found = sectionsOf(content).find(({ name }) => name === section);

  return found ? content.slice(0, found.start) + part + content.slice(found.end) : part;
}

interface Addresses {
  /** Of the page with that title, and whether it exists. */
  page(title: string): { url: string; exists: boolean };
  /** Of the editor for a section. */
  edit(section: string): string;
  contents: string;
  editText: string;
}

/** The page as people read it: with a table of contents, links to other pages, and ways to change each section. */
export function readable(content: string, addresses: Addresses): string {
  const sections = sectionsOf(content);
  const topLevel = Math.min(...sections.map(({ level }) => level));
  const entries = sections.map(
    ({ level, title }, index) =>
      html`<p class="wiki-toc-section-${level - topLevel + 1}">
        <a href="#section-${index}">${title}</a>
      </p>`,
  );
  const { contents, editText } = addresses;
  const list = html`<div class="wiki-toc">
    <p class="wiki-toc-title">${contents}</p>
    ${entries}
  </div>`;
  let count = 0;
  const text = content
    .replace(/<h([1-6])\b([^>]*)>(.*?)<\/h\1>/gis, (_, level, attributes, heading) => {
      const { name } = sections[count];
      const label = `${editText}: ${name}`;
      const url = addresses.edit(name);
      const link = html`<a class="wiki_edit_section" href="${url}" aria-label="${label}"
        >${editText}</a
      >`;

      return `<h${level}${attributes} id="section-${count++}">${heading} ${link.text}</h${level}>`;
    })
    .replace(/\[\[([^\]]+)\]\]/g, (_, written) => {
      const title = plainText(written);
      const { url, exists } = addresses.page(title);

      return html`<a class="${exists ? 'wiki_page' : 'wiki_newentry'}" href="${url}">${title}</a>`
        .text;
    });

  return (entries.length > 2 ? list.text : '') + text;
}

const signs: Record<string, string> = {
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
  '&nbsp;': ' ',
  '&amp;': '&',
};

const plainText = (markup: string) =>
  markup
    .replace(/<[^<>]*>/g, '')
    .replace(/&(?:lt|gt|quot|#39|nbsp|amp);/g, (sign) => signs[sign])
    .replace(/\s+/g, ' ')
    .trim();
