/**
 * Reads a value as PHP's `serialize` writes it: `a:1:{s:4:"size";i:5;}` is `{ size: 5 }`.
 * Lists come as records with numbers for names. Throws when the text has another form.
 */
export function readPhpValue(text: string): unknown {
  return new PhpValueReader(text).readValue();
}

class PhpValueReader {
  /** Lengths count bytes, not characters. */
  private readonly bytes: Uint8Array;
  private position = 0;

  constructor(text: string) {
    this.bytes = new TextEncoder().encode(text);
  }

  readValue(): unknown {
    const type = this.take(1);
    if (type === 'N') {
      this.expect(';');
      return null;
    }
    this.expect(':');

    switch (type) {
      case 'b':
        return this.readNumber(';') === 1;
      case 'i':
      case 'd':
        return this.readNumber(';');
      case 's':
        return this.readText();
      case 'a':
        return this.readRecord();
      default:
        throw new SyntaxError(`Unknown kind of value "${type}"`);
    }
  }

  private readText(): string {
    const length = this.readNumber(':');
    this.expect('"');
    const text = this.take(length);
    this.expect('";');

    return text;
  }

  private readRecord(): Record<string, unknown> {
    const size = this.readNumber(':');
    this.expect('{');
    const fields: [string, unknown][] = [];
    while (fields.length < size) {
      fields.push([String(this.readValue()), this.readValue()]);
    }
    this.expect('}');

    return Object.fromEntries(fields);
  }

  private readNumber(end: string): number {
    const stop = this.bytes.indexOf(end.charCodeAt(0), this.position);
    const text = this.take(stop - this.position);
    this.expect(end);
    if (!/^-?[\d.]+(E[+-]?\d+)?$/i.test(text)) {
      throw new SyntaxError(`"${text}" is no number`);
    }

    return Number(text);
  }

  private expect(text: string): void {
    if (this.take(text.length) !== text) {
      throw new SyntaxError(`"${text}" is missing before ${this.position}`);
    }
  }

  private take(length: number): string {
    const taken = this.bytes.subarray(this.position, this.position + length);
    this.position += length;

    return new TextDecoder().decode(taken);
  }
}
