import { dirname, join, relative } from 'node:path';
import type { Rule } from 'eslint';

/** Lower layers know nothing of higher ones. Folders that aren't named here hold screens. */
const LAYERS: Record<string, number> = { platform: 0, services: 1, ui: 2, siteplugins: 2, app: 4 };
const SCREENS = 3;

/** Keeps imports, also those of types, pointing down the layers of ARCHITECTURE.md. */
export const layers: Rule.RuleModule = {
  create(context) {
    const file = relative(context.cwd, context.filename);

    // The node of a type import is none that the linter itself knows.
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    const check = (node: any) => {
      const source = node.source?.value;
      const target = typeof source === 'string' && projectPath(file, source);
      const problem = target && problemOf(file, target, node.importKind === 'type');
      if (problem) {
        context.report({ node, message: problem });
      }
    };

    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
      TSImportType: check,
    };
  },
};

/** Where an import leads, from the project's folder on; nothing for libraries. */
function projectPath(file: string, source: string): string | undefined {
  if (source.startsWith('@/')) {
    return `src/${source.slice(2)}`;
  }

  return source.startsWith('.') ? join(dirname(file), source) : undefined;
}

function problemOf(file: string, target: string, isType: boolean): string | undefined {
  if (!target.startsWith('src/')) {
    return file.startsWith('src/')
      ? 'The app must not need anything outside "src": put what both sides share into a contract.'
      : undefined;
  }
  if (!file.startsWith('src/')) {
    // Tools read what the app is made of, and browser tests have small apps of their own.
    const isFree = /^(tools|e2e\/[\w-]+-app)\//.test(file) || (isType && file.startsWith('e2e/'));
    return isFree || /\.contract(\.ts)?$/.test(target)
      ? undefined
      : 'From the app, only contracts (*.contract.ts) can be used here.';
  }
  if (target.startsWith('src/testing/')) {
    return file.endsWith('.spec.ts') || file.startsWith('src/testing/')
      ? undefined
      : 'This is for tests only.';
  }

  return layerOf(target) > layerOf(file) && !file.startsWith('src/testing/')
    ? `"${folderOf(file)}" lies below "${folderOf(target)}" and must not know it. Let the upper one register a handler.`
    : undefined;
}

function layerOf(path: string): number {
  return LAYERS[folderOf(path)] ?? SCREENS;
}

function folderOf(path: string): string {
  return path.split('/')[1];
}
