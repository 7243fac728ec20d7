import { dirname, join, relative } from 'node:path';
import type { Rule } from 'eslint';

/** The rooms of `src`, from the ground up. Each may use those below it, none above it or beside it. */
const FLOORS = [
  ['platform'],
  ['services'],
  ['ui'],
  ['course', 'login', 'questions'],
  ['mainmenu', 'settings'],
  ['social', 'messaging', 'calendar'],
  ['activities', 'users', 'gallery'],
  ['blocks', 'grades', 'siteplugins'],
  ['app'],
];

/** Keeps imports, also those of types, pointing down the floors that ARCHITECTURE.md draws. */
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
export function projectPath(file: string, source: string): string | undefined {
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

  const [room, other] = [roomOf(file), roomOf(target)];
  if (room === other || room === 'testing' || /\.contract(\.ts)?$/.test(target)) {
    return undefined;
  }
  if (floorOf(room) < 0) {
    return `"${room}" has no floor yet: name it in FLOORS, in tools/lint/layers.ts.`;
  }

  return floorOf(other) >= floorOf(room)
    ? `"${room}" doesn't stand above "${other}" and must not know it. Let "${other}" register a handler, or move what both need further down.`
    : undefined;
}

const floorOf = (room: string) => FLOORS.findIndex((rooms) => rooms.includes(room));

/** The folder in `src` that holds a file. Those that stand there by themselves start the app. */
function roomOf(path: string): string {
  const [, folder, ...rest] = path.split('/');

  return rest.length ? folder : 'app';
}
