import { Translate } from '@/services/lang/translate';
import { findFormulas } from './formulas';
import { CoreText } from './text';

/** What may be all that a text has, and what people call it. */
const THINGS = {
  audio: 'core.filetype_audio',
  'video, iframe[src*="youtube"], iframe[src*="vimeo"]': 'core.filetype_video',
  'img, svg': 'core.filetype_image',
  'iframe, object, embed': 'core.filetype_unknown',
};
const HAS_THINGS = /<(audio|video|img|svg|iframe|object|embed|math)\b/i;

/** Signs whose names in formulas aren't those in markup. */
const SIGNS: Partial<Record<string, string>> = {
  cdot: '·',
  circ: '°',
  infty: '∞',
  neq: '≠',
  to: '→',
};

/**
 * What a site's text says on one line, as in lists. Nothing is drawn there: formulas become plain text, and a text that
 * is only a picture says so.
 */
export function onOneLine(markup: string): string {
  const { html, thing } = HAS_THINGS.test(markup) ? readThings(markup) : { html: markup };
  const line = readFormulas(CoreText.cleanTags(html, { singleLine: true }));

  return line || (thing ? Translate.instant(thing) : '');
}

/** The markup without pictures and players, and what the first of them was. Small signs such as "🙂" are part of the words. */
function readThings(markup: string): { html: string; thing?: string } {
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  body.querySelectorAll('img').forEach((image) => isSign(image) && image.replaceWith(image.alt));
  body.querySelectorAll('math').forEach((formula) => formula.replaceWith('$$\\math$$'));

  const found = Object.entries(THINGS).find(([selector]) => body.querySelector(selector));
  body.querySelectorAll(Object.keys(THINGS).join()).forEach((element) => element.remove());

  return { html: body.innerHTML, thing: found?.[1] };
}

/** Whether a picture stands for a sign within the words, as those of faces do. */
function isSign(image: HTMLImageElement): boolean {
  const size = Number(image.getAttribute('height') ?? image.getAttribute('width') ?? Infinity);
  const isNamedSign = size <= 32 || image.matches('.emoji, .emoticon');

  return !!image.alt.trim() && (isNamedSign || !/[\p{L}\p{N}]/u.test(image.alt));
}

function readFormulas(text: string): string {
  let last = 0;
  const parts = findFormulas(text).map(({ start, end, math }) => {
    const before = text.slice(last, start);
    last = end;

    return before + (readFormula(math) ?? `[${Translate.instant('core.formula')}]`);
  });

  return parts.join('') + text.slice(last);
}

/** A short formula as people type it, such as "2πr" or "1/2". Nothing when it has to be drawn. */
function readFormula(formula: string): string | undefined {
  const text = formula
    .replace(/\\(?:text|mathrm|ce)\{([^{}]*)\}/g, '$1')
    .replace(/\\[dt]?frac\{(\w+)\}\{(\w+)\}/g, '$1/$2')
    .replace(/([\^_])\{(\w+)\}/g, '$1$2')
    .replace(/\\[,;:! ]/g, ' ')
    .replace(/(?:\^(?=\\circ))?\\([a-z]+) ?/gi, (command, name) => {
      const sign = SIGNS[name] ?? CoreText.decodeHTMLEntities(`&${name};`);
      return sign.startsWith('&') ? command : sign;
    });

  return /[\\{}&]/.test(text) ? undefined : text.replace(/\s+/g, ' ').trim();
}
