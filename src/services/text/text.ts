import { Injectable } from '@angular/core';

import { Clipboard } from '@/platform/clipboard';
import { makeSingleton } from '@/platform/singleton';
import { CoreToasts } from '@/services/dialogs/toasts';
import { currentLocale } from '@/services/util/numbers';
import { readPhpValue } from './php-value';

const SIZE_UNITS = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];

/** Markup that says itself where lines and paragraphs end. */
const BLOCKS =
  /<(address|article|aside|audio|blockquote|br|details|div|dl|figure|footer|h[1-6]|header|hr|iframe|li|ol|p|pre|section|table|td|tr|ul|video)\b/i;

/** A character by its name or number, such as "&amp;". */
const REFERENCE = /&(#\d+|#x[\da-f]+|[a-z]\w*);/gi;

/** Helpers for texts, most of them written by people on a site. */
@Injectable({ providedIn: 'root' })
export class CoreTextProvider {
  /** The value of a JSON text; the default when it is none. */
  parseJSON<Value>(text: string | null | undefined, defaultValue: Value): Value;
  parseJSON<Value>(text: string | null | undefined): Value | undefined;
  parseJSON<Value>(text: string | null | undefined, defaultValue?: Value): Value | undefined {
    try {
      return JSON.parse(text ?? '');
    } catch {
      return defaultValue;
    }
  }

  /** The value of a text that PHP serialised, such as the display options of an activity; nothing when it is none. */
  unserialize<Value = Record<string, unknown>>(text: string | null | undefined): Value | undefined {
    try {
      return readPhpValue(text!) as Value;
    } catch {
      return undefined;
    }
  }

  /** A number of bytes as people read it: "1.5 MB". */
  bytesToSize(bytes: number, precision = 2): string {
    if (!(bytes >= 0)) {
      return '';
    }
    let [size, unit] = [bytes, 0];
    while (this.roundToDecimals(size, precision) >= 1024 && unit < SIZE_UNITS.length - 1) {
      size /= 1024;
      unit++;
    }

    return new Intl.NumberFormat(currentLocale(), {
      style: 'unit',
      unit: SIZE_UNITS[unit],
      unitDisplay: unit ? 'short' : 'long',
      maximumFractionDigits: precision,
    }).format(size);
  }

  /** The text that people see of some markup, fit for labels and names. */
  cleanTags(html: string | null | undefined, options: { singleLine?: boolean } = {}): string {
    let text = this.keepTypedSigns(html ?? '');
    if (/[<&]/.test(text)) {
      const { body } = new DOMParser().parseFromString(text, 'text/html');
      body.querySelectorAll('script, style, noscript').forEach((element) => element.remove());
      body
        .querySelectorAll('br, dd, div, dt, h1, h2, h3, h4, h5, h6, li, p, td, th, tr')
        .forEach((element) => element.after('\n'));
      const lines = body.textContent.split('\n').map((line) => line.trim());
      text = lines.filter(Boolean).join('\n');
    }

    return (options.singleLine ? text.replace(/\s+/g, ' ') : text).trim();
  }

  /** The text with character references such as "&amp;" replaced. Tags stay. */
  decodeHTMLEntities(text: string): string {
    const references = [...new Set(text.match(REFERENCE))];
    if (!references.length) {
      return text;
    }
    const markup = `<p>${references.join('<p>')}`;
    const { body } = new DOMParser().parseFromString(markup, 'text/html');
    const signs = new Map(references.map((one, index) => [one, body.children[index].textContent]));

    return text.replace(REFERENCE, (reference) => signs.get(reference)!);
  }

  /** The same as `decodeHTMLEntities`. */
  decodeHTML(text: string): string {
    return this.decodeHTMLEntities(text);
  }

  /** Without any tag in a text, "<" is what somebody typed, as in "a<b". Browsers would take it for the start of one. */
  keepTypedSigns(text: string): string {
    const start = text.search(/<[/!]?[a-z-]/i);
    const hasTag = start >= 0 && text.includes('>', start);

    return hasTag ? text : text.replace(/</g, '&lt;');
  }

  /** A typed text as markup: empty lines part paragraphs. What has paragraphs or line breaks already stays as it is. */
  formatHtmlLines(text: string): string {
    if (!text.trim() || BLOCKS.test(text)) {
      return text;
    }

    return this.keepTypedSigns(text)
      .trim()
      .split(/(?:\r?\n[^\S\n]*){2,}/)
      .map((paragraph) => `<p>${paragraph.replace(/\r?\n/g, '<br>')}</p>`)
      .join('');
  }

  /** One message from several warnings; empty when there are none. */
  buildMessage(texts: string[]): string {
    return texts.filter(Boolean).join('<br><br>');
  }

  /** The text as a part of a regular expression that finds just this text. */
  escapeForRegex(text: string): string {
    return text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
  }

  /** The number rounded as on paper: 1.005 to two decimals is 1.01. */
  roundToDecimals(number: number, decimals = 2): number {
    const movePoint = (value: number, places: number) => {
      const [digits, exponent = 0] = String(value).split('e');
      return Number(`${digits}e${Number(exponent) + places}`);
    };

    return movePoint(Math.round(movePoint(number, decimals)), -decimals);
  }

  /** The number with at least two digits, as on clocks. */
  twoDigits(number: number | string): string {
    return String(number).padStart(2, '0');
  }

  /** Copies the text to the clipboard, and tells whether that went well. */
  async copyToClipboard(text: string): Promise<void> {
    const message = await Clipboard.write(text).then(
      () => 'core.copiedtoclipboard',
      () => 'core.errorcopytoclipboard',
    );
    await CoreToasts.show({ message, translateMessage: true });
  }
}

export const CoreText = makeSingleton(CoreTextProvider);
