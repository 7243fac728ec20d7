/** These name something for the whole page and select nothing. */
const NAMING_RULES = /^@(font-face|keyframes|-webkit-keyframes|property|counter-style)/;

/** The same rules for what lies inside the elements of a selector only. What isn't a rule is left out. */
export function prefixCSS(css: string, prefix: string): string {
  if (!prefix) {
    return css;
  }

  return readRules(css)
    .map((rule) => (NAMING_RULES.test(rule) ? rule : `${prefix}{${rule}}`))
    .join('\n');
}

/**
 * The same rules for a `<style>` that somebody else has written: they apply to what lies beside it, whatever they select.
 * They can't name anything either, as that would change what the app calls so.
 */
export function scopeCSS(css: string): string {
  const rules = readRules(css).filter((rule) => !NAMING_RULES.test(rule));

  return rules.length ? `@scope{${rules.join('\n')}}` : '';
}

/** The browser splits the text, so that no stray bracket ends what stands around it. */
function readRules(css: string): string[] {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);

  return Array.from(sheet.cssRules, ({ cssText }) => cssText);
}
