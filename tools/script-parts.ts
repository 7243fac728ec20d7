import { parseAst } from 'rolldown/parseAst';

/** What stands at the top level of a script: one declaration, or another statement. */
interface Part {
  code: string;
  /** What it declares. Without that, it is there for what it does. */
  name?: string;
  /** All names in it, also those of its own variables: one too many only keeps more than is needed. */
  uses: Set<string>;
  /** The names to which it assigns. */
  changes: Set<string>;
}

interface SyntaxNode {
  type: string;
  [member: string]: unknown;
}

/** A built script, taken apart. */
export class Script {
  private readonly file: string;
  private readonly parts: Part[] = [];
  private readonly declared = new Map<string, Part>();
  private readonly imports: { from: string; names: { local: string; code: string }[] }[] = [];
  /** Its own names by those that it exports. */
  private readonly exports = new Map<string, string>();

  constructor(file: string, code: string) {
    this.file = file;
    const textOf = ({ start, end }: { start: number; end: number }) => code.slice(start, end);
    for (const node of parseAst(code).body) {
      if (node.type === 'ImportDeclaration') {
        const names = node.specifiers.map((name) => ({
          local: name.local.name,
          code: textOf(name),
        }));
        this.imports.push({ from: textOf(node.source), names });
      } else if (node.type === 'ExportNamedDeclaration' && !node.source && !node.declaration) {
        node.specifiers.forEach((name) =>
          this.exports.set(textOf(name.exported), textOf(name.local)),
        );
      } else if (node.type === 'VariableDeclaration') {
        for (const one of node.declarations) {
          const name = one.id.type === 'Identifier' ? one.id.name : undefined;
          this.add(one, `${node.kind} ${textOf(one)};`, name);
        }
      } else {
        const isNamed = node.type === 'FunctionDeclaration' || node.type === 'ClassDeclaration';
        this.add(node, textOf(node), isNamed ? node.id?.name : undefined);
      }
    }
  }

  /**
   * Cuts it in two, by the exports that are needed first and those needed later. The second script has all that only the later
   * ones lead to, and offers the exports of both. Nothing is `moved` when there is no such thing.
   */
  split(first: string[], later: string[]): { kept: string; moved?: string } {
    const partsOf = (exported: string[]) =>
      this.find(exported.map((name) => this.exports.get(name)));
    const forLater = this.withUsed(partsOf(later));
    // A script can't assign to what it imports.
    const mustStay = (part: Part) => !forLater.has(part) || this.find(part.changes).length > 0;
    const staying = this.withUsed([...partsOf(first), ...this.parts.filter(mustStay)]);
    const kept = this.parts.filter((part) => staying.has(part));
    const moved = this.parts.filter((part) => !staying.has(part));

    const isMoved = (local: string) => this.find([local]).some((part) => !staying.has(part));
    const exports = [...this.exports].map(([name, local]) => ({
      local,
      code: `${local} as ${name}`,
    }));
    const keptExports = exports.filter(({ local }) => !isMoved(local));
    const lent = this.find(usesOf(moved))
      .filter((part) => staying.has(part))
      .map(({ name }) => name!);
    const list = (names: { code: string }[]) => names.map(({ code }) => code).join();

    return {
      kept: [
        ...this.importsFor(new Set([...usesOf(kept), ...keptExports.map(({ local }) => local)])),
        ...kept.map(({ code }) => code),
        `export{${list(keptExports)}};`,
        `export{${lent.map((name) => `${name} as own_${name}`).join()}};`,
      ].join('\n'),
      moved: moved.length
        ? [
            ...this.importsFor(usesOf(moved)),
            `import{${lent.map((name) => `own_${name} as ${name}`).join()}}from"./${this.file}";`,
            ...moved.map(({ code }) => code),
            `export{${list(exports.filter(({ local }) => isMoved(local)))}};`,
            `export{${[...this.exports.keys()].filter((name) => !isMoved(this.exports.get(name)!)).join()}}from"./${this.file}";`,
          ].join('\n')
        : undefined,
    };
  }

  private add(node: object, code: string, name?: string): void {
    const part: Part = { code, name, uses: new Set(), changes: new Set() };
    collectNames(node, part);
    this.parts.push(part);
    if (name) {
      this.declared.set(name, part);
    }
  }

  private find(names: Iterable<string | undefined>): Part[] {
    return [...names].flatMap((name) => this.declared.get(name ?? '') ?? []);
  }

  /** The parts, with all that they use in turn. */
  private withUsed(parts: Part[]): Set<Part> {
    const all = new Set(parts);
    for (const { uses } of all) {
      // What is added here is visited too.
      this.find(uses).forEach((part) => all.add(part));
    }

    return all;
  }

  private importsFor(used: Set<string>): string[] {
    return this.imports.map(({ from, names }) => {
      const needed = names.filter(({ local }) => used.has(local));

      return `import{${needed.map(({ code }) => code).join()}}from${from};`;
    });
  }
}

const usesOf = (parts: Part[]) => new Set(parts.flatMap(({ uses }) => [...uses]));

function collectNames(value: unknown, part: Part, isTarget = false): void {
  if (typeof value !== 'object' || !value) {
    return;
  }
  const node = value as SyntaxNode;
  if (node.type === 'Identifier') {
    part.uses.add(node['name'] as string);
    if (isTarget) {
      part.changes.add(node['name'] as string);
    }
  }

  for (const [member, child] of Object.entries(node)) {
    const isPlainKey = (member === 'property' || member === 'key') && !node['computed'];
    const isAssigned =
      (member === 'left' && /^(AssignmentExpression|For(In|Of)Statement)$/.test(node.type)) ||
      node.type === 'UpdateExpression';
    if (!isPlainKey) {
      collectNames(child, part, isAssigned || (isTarget && node.type !== 'MemberExpression'));
    }
  }
}
