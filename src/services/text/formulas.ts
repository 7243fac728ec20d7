/** What counts for where formulas begin and end. After "\", each sign stands for itself. */
const SIGNS = /\\(begin|end)\s*\{([^{}]*)\}|\\(?:eq)?ref\s*\{[^{}]*\}|\\[^]|\$\$|[{}]/g;

/** How formulas end, by how they begin. Between "\begin{name}" and "\end{name}" is one, too. */
const ENDS: Partial<Record<string, string>> = { '\\(': '\\)', '\\[': '\\]', $$: '$$' };

/** What in a text isn't shown as it was written, in the form that the formula engine wants. */
export interface TexPart {
  start: number;
  end: number;
  open: string;
  math: string;
  close: string;
  /** Whether it has lines of its own. Null for signs that only stand for themselves, such as "\$". */
  display: boolean | null;
}

/** The formulas that people write as "\(x^2\)" or "$$x^2$$". */
export const findFormulas = (text: string): TexPart[] =>
  findTex(text).filter(({ open, display }) => open || display);

/**
 * The formulas of a text in their order, with references to them and signs that stand for themselves. It goes through the text
 * once: one with thousands of beginnings would hold everybody up who opens it.
 */
export function findTex(text: string): TexPart[] {
  const found: { start: number; end: number; open: string; close: string }[] = [];
  /** What has begun, by how it will end. */
  const begun = new Map<string, { start: number; open: string }[]>();
  const brackets: number[] = [];

  for (const { 0: written, 1: word, 2: name, index: start } of text.matchAll(SIGNS)) {
    const sign = word ? `\\${word}{${name}}` : written;
    const end = start + written.length;
    // None ends within a bracket that has opened inside of it.
    const ending = begun.get(sign) ?? [];
    while (ending.length && ending.at(-1)!.start > (brackets.at(-1) ?? -1)) {
      found.push({ ...ending.pop()!, end, close: written });
    }

    const close = word === 'begin' ? `\\end{${name}}` : ENDS[sign];
    if (close) {
      begun.set(close, begun.get(close) ?? []);
      begun.get(close)!.push({ start, open: written });
    } else if (sign === '{') {
      brackets.push(start);
    } else if (sign === '}') {
      brackets.pop();
    } else if (/^\\([\\$]$|(eq)?ref\s*\{)/.test(sign)) {
      found.push({ start, end, open: '', close: '' });
    }
  }

  // What lies within another one belongs to that.
  let last = 0;
  return (
    found
      .sort((a, b) => a.start - b.start)
      .filter(({ start, end }) => start >= last && (last = end))
      .map(({ start, end, open, close }) => {
        const written = text.slice(start, end);
        if (!open) {
          const isSign = written.length === 2;
          return {
            start,
            end,
            open,
            math: isSign ? written[1] : written,
            close,
            display: isSign ? null : false,
          };
        }
        if (open.startsWith('\\begin')) {
          return { start, end, open: '', math: written, close: '', display: true };
        }
        const math = text.slice(start + open.length, end - close.length);
        return { start, end, open, math, close, display: open !== '\\(' };
      })
      // "$$$$" is none.
      .filter(({ math }) => /\S/.test(math))
  );
}
