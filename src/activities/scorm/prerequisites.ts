/**
 * Whether what must be done before a part is done: "S1 & (S2 | ~S3)", "S1 = passed", "2*{S1, S2, S3}". A part counts when it
 * was passed or completed. What nobody can read locks nobody out.
 */
export function arePrerequisitesMet(
  condition: string,
  getStatus: (identifier: string) => string | undefined,
): boolean {
  const tokens: string[] = condition.match(/<>|[&|~()={},*]|"[^"]*"|[^\s&|~()={},*<>"]+/g) ?? [];
  const next = (...expected: string[]) => expected.includes(tokens[0]) && tokens.shift();
  const require = (token: string) => {
    if (!next(token)) {
      throw new SyntaxError(`"${token}" is missing in "${condition}"`);
    }
  };

  const readAny = (): boolean => {
    let isMet = readAll();
    while (next('|')) {
      // In this order: the rest has to be read in any case.
      isMet = readAll() || isMet;
    }
    return isMet;
  };
  const readAll = (): boolean => {
    let isMet = readOne();
    while (next('&')) {
      isMet = readOne() && isMet;
    }
    return isMet;
  };
  const readOne = (): boolean => {
    if (next('~')) {
      return !readOne();
    }
    if (next('(')) {
      const isMet = readAny();
      require(')');
      return isMet;
    }
    if (/^\d+$/.test(tokens[0]) && tokens[1] === '*') {
      const [count] = tokens.splice(0, 2);
      return readSet() >= Number(count);
    }
    const status = getStatus(readName()) ?? '';
    const comparison = next('=', '<>');
    if (comparison) {
      const isSame = status.charAt(0) === readName().charAt(0).toLowerCase();
      return isSame === (comparison === '=');
    }
    return status === 'passed' || status === 'completed';
  };
  const readSet = (): number => {
    let count = 0;
    require('{');
    do {
      count += Number(readOne());
    } while (next(','));
    require('}');
    return count;
  };
  const readName = (): string => {
    const name = tokens.shift();
    if (!name || /^([&|~()={},*]|<>)$/.test(name)) {
      throw new SyntaxError(`A name is missing in "${condition}"`);
    }
    return name.replaceAll('"', '');
  };

  try {
    const isMet = readAny();
    return isMet || tokens.length > 0;
  } catch {
    return true;
  }
}
