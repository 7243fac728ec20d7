import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import type { Rule } from 'eslint';

/** Files with components from before this rule. It gets no new lines. */
const LIST = 'tools/lint/eager-components.txt';

let listed: Set<string> | undefined;

/**
 * New components hold what they show in signals and are `OnPush`. Only those are `Eager` that stand on a base class with
 * plain fields, or say in a comment that they show records which change in place.
 */
export const eager: Rule.RuleModule = {
  create(context) {
    const file = relative(context.cwd, context.filename);
    const { sourceCode } = context;
    listed ??= new Set(readFileSync(`${context.cwd}/${LIST}`, 'utf8').split('\n'));
    const isListed = listed.has(file);
    let isNeeded = false;

    return {
      'ClassDeclaration[superClass=null] > Decorator Property[key.name="changeDetection"][value.property.name="Eager"]'(
        node: Rule.Node,
      ) {
        isNeeded = true;
        if (!isListed && !sourceCode.getCommentsBefore(node).length) {
          context.report({
            node,
            message:
              'Hold what this shows in signals, and make it OnPush. If it shows records that change in place, such as those of handlers, say so in a comment above this line.',
          });
        }
      },
      'Program:exit'(node) {
        if (isListed && !isNeeded) {
          context.report({
            node,
            message: `Take this file out of ${LIST}: nothing here needs it.`,
          });
        }
      },
    };
  },
};
