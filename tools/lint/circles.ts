import { existsSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import type { Rule } from 'eslint';

import { projectPath } from './layers.ts';

/** Longer than one look at the project's files, and shorter than the wait for a corrected editor. */
const KEEP_MS = 2_000;
/** Those that load another file at once. Types load nothing, and `import()` does so on use. */
const IMPORTS =
  /^(?:import|export(?= [*{])) (?!type |\{(?:\s*type [^,}]+,?)+\s*\} )(?:[^;'"]+ from )?'([^']+)'/gm;

let known = new Map<string, string[]>();
let readAt = -Infinity;

/** Finds files that need each other, be it by way of others: none of them can be read, tested or loaded alone. */
export const circles: Rule.RuleModule = {
  create(context) {
    const file = nameOf(relative(context.cwd, context.filename));

    const check = (node: Rule.Node) => {
      const [target] = importsIn(file, context.sourceCode.getText(node));
      const way = target && findWay(target, file);
      if (way) {
        context.report({
          node,
          message: `This leads back here: ${way.join(' → ')}. Let the upper piece register with the lower one, or move what both need into a third.`,
        });
      }
    };

    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};

function findWay(from: string, to: string, seen = new Set<string>()): string[] | undefined {
  if (from === to) {
    return [to];
  }
  seen.add(from);
  for (const next of importsOf(from)) {
    const way = seen.has(next) ? undefined : findWay(next, to, seen);
    if (way) {
      return [from, ...way];
    }
  }

  return undefined;
}

function importsOf(file: string): string[] {
  if (performance.now() - readAt > KEEP_MS) {
    known = new Map();
    readAt = performance.now();
  }
  let imports = known.get(file);
  if (!imports) {
    const path = [`${file}.ts`, `${file}/index.ts`].find(existsSync);
    imports = path ? importsIn(file, readFileSync(path, 'utf8')) : [];
    known.set(file, imports);
  }

  return imports;
}

function importsIn(file: string, code: string): string[] {
  return [...code.matchAll(IMPORTS)].flatMap(([, source]) => {
    const path = projectPath(file, source);
    return path ? [nameOf(path)] : [];
  });
}

/** Files go by the name under which they are imported. */
const nameOf = (path: string) => path.replace(/(\/index)?\.ts$/, '');
