import { writesAddress } from '@/services/text/inline-style';
import { adaptToDark } from './dark-colors';

/** These name something for the whole page and select nothing. */
const NAMING_RULES = /^@(font-face|keyframes|-webkit-keyframes|property|counter-style)/;

/** The same rules for what lies inside the elements of a selector only. What isn't a rule is left out. */
export function prefixCSS(css: string, prefix: string): string {
  if (!prefix) {
    return css;
  }

  return textsOf(readRules(css))
    .filter(isWhole)
    .map((rule) => (NAMING_RULES.test(rule) ? rule : `${prefix}{${rule}}`))
    .join('\n');
}

/**
 * The same rules for a style sheet that somebody else has written: they apply to what lies inside the elements of `place`,
 * whatever they select. They can't name anything either, as that would change what the app calls so. Use the sheet as it is:
 * a text with something left open can mean other rules when it is read again.
 */
export function scopeCSS(css: string, place: string): CSSStyleSheet {
  // The whole text is looked at: browsers leave out some values when they tell a rule.
  const sheet = readRules(writesAddress(css) ? '' : css);
  scopeRules(sheet, place);

  return sheet;
}

/** The browser splits the text, so that no stray bracket ends what stands around it. */
function readRules(css: string): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);

  return sheet;
}

/** Whether the text ends where the rule does. One with something left open would go on with what follows. */
const isWhole = (rule: string) => textsOf(readRules(rule + rule)).join('') === rule + rule;

const textsOf = (sheet: CSSStyleSheet) => Array.from(sheet.cssRules, ({ cssText }) => cssText);

/** Rules may stand inside others, and select anything there, too. */
function scopeRules(parent: CSSStyleSheet | CSSGroupingRule | CSSStyleRule, place: string): void {
  for (let index = parent.cssRules.length - 1; index >= 0; index--) {
    const rule = parent.cssRules[index];
    if (rule instanceof CSSStyleRule) {
      adaptToDark(rule);
    }
    if (rule instanceof CSSStyleRule ? scopeSelectors(rule, place) : isGroup(rule)) {
      scopeRules(rule as CSSStyleRule | CSSGroupingRule, place);
    } else if (rule instanceof CSSStyleRule || /^@(?!namespace)/.test(rule.cssText)) {
      parent.deleteRule(index);
    }
  }
}

const isGroup = (rule: CSSRule) =>
  rule instanceof CSSGroupingRule && /^@(media|supports|container|layer)\b/.test(rule.cssText);

/** Answers false when the browser doesn't take them. */
function scopeSelectors(rule: CSSStyleRule, place: string): boolean {
  const scoped = splitList(limitSight(rule.selectorText, place)).map((selector) => {
    const [, element, pseudoElement] = /^(.*?)((?:::[\w-]+(?:\([^()]*\))?(?::[\w-]+)*)?)$/s.exec(
      selector,
    )!;
    // With the weight of a class more, so that they win over the app's own layout, as they do over the site's.
    return `:is(${element || '*'}):is(${place} *)${pseudoElement}`;
  });
  const former = rule.selectorText;
  rule.selectorText = scoped.join();

  return rule.selectorText !== former;
}

/**
 * Rules could tell another server, by a picture of theirs, what their selectors have found. So these look into nothing outside
 * the place, and at addresses as they were written: those that the browser gets hold the key to somebody's files.
 */
function limitSight(selectors: string, place: string): string {
  return selectors.replace(
    /\\.|"(?:\\.|[^"\\])*"|(:has\()|(?<=[[|])(src|poster)(?=[\]=~|^$*])/gis,
    (text, has?: string, address?: string) =>
      has ? `:where(${place} *)${has}` : address ? `data-written-${address}` : text,
  );
}

/** The selectors of a list. Commas in brackets and texts belong to one. */
function splitList(selectors: string): string[] {
  const list: string[] = [];
  let depth = 0;
  let start = 0;
  for (const { 0: sign, index } of selectors.matchAll(/\\.|"(?:\\.|[^"\\])*"|[()[\],]/gs)) {
    if (sign === ',' && !depth) {
      list.push(selectors.slice(start, index).trim());
      start = index + 1;
    } else {
      depth += Number(/^[([]$/.test(sign)) - Number(/^[)\]]$/.test(sign));
    }
  }

  return [...list, selectors.slice(start).trim()];
}
