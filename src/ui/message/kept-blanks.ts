const BLANKS: Record<string, string> = { ' ': '&nbsp;', '\t': '&nbsp;'.repeat(4) };
/** Lines between the parts of some markup and other tags, which stay as they are; and blanks that browsers would join. */
const PARTS = /(?:^|<(?!br)[^<>]*>)[^\S\n]*\n\s*(?=<|$)|<[^<>]*>|\t| (?= )/g;

/** Keeps the blanks by which people set text in columns. */
export const keepBlanks = (markup: string): string =>
  markup.replace(PARTS, (found) => BLANKS[found] ?? found);
