/*
 * Gathers the project's lint rules under the names that ESLint knows them by: some come from
 * neighbouring modules, the others are built here by `forbid` from a message and a table of
 * selectors with tests. ESLint picks nodes by the selector, the test then decides, and a true
 * answer is reported at the node's place. `plugin` is built while the module loads, so `forbid`
 * and `always` have to stay hoisted function declarations: as constants further down they would
 * not exist yet.
 */
import type { Rule } from 'eslint';

import { circles } from './circles.ts';
import { eager } from './eager.ts';
import { knownTexts } from './known-texts.ts';
import { layers } from './layers.ts';

/**
 * Sees only the text before the first inserted value. That is why the rest of `update` is
 * optional: of `UPDATE ${name} SET` just "UPDATE " is tested.
 */
const SQL =
  /^\s*(select|(insert|replace)\s.*into|update(\s+\S+\s+set)?|delete\s+from|(create|drop|alter)\s+(table|(unique )?index|view|trigger)|pragma)\s/i;
/**
 * Two letters in a row, of any alphabet, count as text; "5 %" or a single "x" does not.
 */
const LETTERS = /\p{L}{2}/u;
const SHOWN_ATTRIBUTES = /^(alt|aria-label|header|label|message|placeholder|title)$/;

/** The project's own rules: for mistakes that have consequences, and that no other tool finds. */
export const plugin = {
  rules: {
    circles,
    eager,
    layers,
    'known-texts': knownTexts,

    'bound-sql': forbid(
      'Bind values with "?": a value that is joined into a statement can change what it does.',
      {
        // Names of tables may stand in constants, written in capitals.
        'TemplateLiteral[expressions.length>0]': (node) =>
          SQL.test(node.quasis[0].value.raw) &&
          !node.expressions.every(({ name }: { name?: string }) => /^[A-Z_]+$/.test(name ?? '')),
        'BinaryExpression[operator="+"]': (node) =>
          SQL.test(node.left.value) && node.right.type !== 'Literal',
      },
    ),

    'raw-markup': forbid(
      'Show markup with core-format-text: whatever comes from a site or a person has to pass the sanitiser.',
      {
        'AssignmentExpression > MemberExpression.left[property.name=/^(inner|outer)HTML$/]': always,
        'CallExpression > MemberExpression.callee[property.name=/^(bypassSecurityTrust\\w+|insertAdjacentHTML|setHTMLUnsafe)$/]':
          always,
        'CallExpression[callee.object.name="document"][callee.property.name=/^write(ln)?$/]':
          always,
      },
    ),
    'raw-markup-in-template': forbid(
      'Show markup with core-format-text: whatever comes from a site or a person has to pass the sanitiser.',
      { 'BoundAttribute[name=/^(inner|outer)HTML$|^srcdoc$/]': always },
    ),

    'change-detection': forbid(
      'Name the change detection: Eager for components that show plain fields, OnPush where inputs and signals are all.',
      {
        'Decorator[expression.callee.name="Component"] > CallExpression > ObjectExpression:not(:has(> Property[key.name="changeDetection"]))':
          always,
      },
    ),

    'item-places': forbid(
      'This lands in the text of "core-item", not in its place. Only an element right inside it gets there, or the only one in an "@if" right inside it: put the conditions of several into one.',
      {
        'Element[name="core-item"] Element > TextAttribute[name=/^(end|below|after)$/]': ({
          parent,
        }) => !isInPlace(parent),
      },
    ),

    translated: forbid(
      'Give this text a key in lang/en.json and lang/id.json, and show it with "translate".',
      {
        Text: (node) => LETTERS.test(node.value),
        'BoundText Interpolation': (node) =>
          node.strings.some((text: string) => LETTERS.test(text)),
        // A value such as "core.search" passes, as it begins like a key of a translation.
        TextAttribute: (node) =>
          SHOWN_ATTRIBUTES.test(node.name) &&
          LETTERS.test(node.value) &&
          !/^(core|addon|zelmar)\./.test(node.value),
      },
    ),
  } satisfies Record<string, Rule.RuleModule>,
};

// Nodes of code and of templates have no common type.
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Any = any;
type Test = (node: Any) => boolean;

/**
 * For selectors that already say all there is to check.
 */
function always(): boolean {
  return true;
}

/** Whether the compiler gives an element inside `core-item` the place that it asks for. */
function isInPlace(element: Any): boolean {
  const { parent: around } = element;
  if (around.type === 'Element') {
    return around.name === 'core-item';
  }
  const block = around.type.endsWith('Block') ? around : around.parent;
  // Angular gives the content of a block a place only if it has a single root node. Blank text
  // between the tags doesn't count, but a second element makes both fail.
  const isAlone = around.children.every(
    (child: Any) => child === element || (child.type === 'Text' && !child.value.trim()),
  );

  // Being alone is not enough: with a `div` between `core-item` and the block, the parent is that
  // `div`, and the answer is false.
  return isAlone && block.parent.name === 'core-item';
}

/** A rule that reports what the selectors find and their tests confirm. */
function forbid(message: string, finds: Record<string, Test>): Rule.RuleModule {
  return {
    // Runs anew for each file that is checked, so the listeners report to the context of that
    // file.
    create: (context) =>
      Object.fromEntries(
        Object.entries(finds).map(([selector, test]) => [
          selector,
          (node: Rule.Node) => test(node) && context.report({ loc: node.loc!, message }),
        ]),
      ),
  };
}
