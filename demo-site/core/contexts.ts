const levels = { user: 10_000, course: 20_000, module: 30_000 };

export const systemContext = 1;

/** The number under which the files of a person, course or module are found. */
export function contextOf(level: keyof typeof levels, id: number): number {
  return levels[level] + id;
}

/** The id behind a context, when it is of this level. */
export function idOfContext(level: keyof typeof levels, context: number): number | undefined {
  const id = context - levels[level];
  return id > 0 && id < 10_000 ? id : undefined;
}
