/** A record as PHP's `serialize` writes it: sites send some of their settings like this. */
export function phpText(value: unknown): string {
  switch (typeof value) {
    case 'boolean':
      return `b:${Number(value)};`;
    case 'number':
      return `i:${value};`;
    case 'string':
      return `s:${Buffer.byteLength(value)}:"${value}";`;
    default: {
      const entries = Object.entries(value as object);
      return `a:${entries.length}:{${entries.flat().map(phpText).join('')}}`;
    }
  }
}
