import type { Rule } from 'eslint';

import { collectTexts } from '../texts.ts';

/** Longer than one run over the project's files, and shorter than the wait for a corrected editor. */
const KEEP_MS = 2_000;
const TEXT_KEY = /^(core|addon|zelmar)\.[\w.:-]*\w$/;

let known: Set<string>;
let readAt = -Infinity;

/** Finds keys of texts that no folder has, in code and in templates. */
export const knownTexts: Rule.RuleModule = {
  create(context) {
    const check = (node: { value?: unknown; loc?: unknown }) => {
      if (typeof node.value === 'string' && TEXT_KEY.test(node.value) && !isKnown(node.value)) {
        context.report({
          loc: node.loc as Rule.Node['loc'] & object,
          message: `There is no text "${node.value}": add it to lang/en.json and lang/id.json of the folder it belongs to.`,
        });
      }
    };

    return { Literal: check, LiteralPrimitive: check, TextAttribute: check };
  },
};

function isKnown(key: string): boolean {
  if (performance.now() - readAt > KEEP_MS) {
    known = new Set(Object.values(collectTexts().texts).flatMap(Object.keys));
    readAt = performance.now();
  }

  return known.has(key);
}
