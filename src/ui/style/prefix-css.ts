/** These name something for the whole page and select nothing. */
const NAMING_RULES = /^@(font-face|keyframes|-webkit-keyframes|property|counter-style)/;

/** The same rules for what lies inside the elements of a selector only. What isn't a rule is left out. */
export function prefixCSS(css: string, prefix: string): string {
  if (!prefix) {
    return css;
  }

  // The browser splits the text, so that no stray bracket ends the prefix too early.
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);

  return Array.from(sheet.cssRules, ({ cssText }) =>
    NAMING_RULES.test(cssText) ? cssText : `${prefix}{${cssText}}`,
  ).join('\n');
}
