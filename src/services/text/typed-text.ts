/** An address that somebody has typed, without the sign that ends the sentence around it. */
const ADDRESS = /\b(?:https?:\/\/|www\.)[^\s<>"“”«»]*[^\s<>"“”«».,:;!?'’)\]]/gi;

/** What somebody has typed, as markup: "a < b" stays so, and addresses are links. */
export function toMarkup(text: string): string {
  let end = 0;
  const parts: string[] = [];
  for (const { 0: found, index } of text.matchAll(ADDRESS)) {
    // "(see https://school.example/a_(b))": the address has both of its brackets.
    const next = text[index + found.length];
    const isOpen = next === ')' && found.split('(').length > found.split(')').length;
    const address = isOpen ? `${found})` : found;
    const url = /^www/i.test(address) ? `https://${address}` : address;
    parts.push(
      escapeMarkup(text.slice(end, index)),
      `<a href="${escapeMarkup(url)}">${escapeMarkup(address)}</a>`,
    );
    end = index + address.length;
  }

  return [...parts, escapeMarkup(text.slice(end))].join('').replace(/\r?\n/g, '<br>');
}

/** What somebody has typed, such as a name, for a place in some markup. */
export const escapeMarkup = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
