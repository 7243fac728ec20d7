type Callback<Args extends unknown[]> = (...args: Args) => unknown;

/** Runs the callback once, when there was no call for the time. */
export function debounce<Args extends unknown[]>(
  callback: Callback<Args>,
  milliseconds: number,
): (...args: Args) => void {
  let timer: ReturnType<typeof setTimeout>;

  return (...args) => {
    clearTimeout(timer);
    timer = setTimeout(() => callback(...args), milliseconds);
  };
}

/** Runs the callback at once, then at most once in each period. The last call of a period isn't lost: it runs at its end. */
export function throttle<Args extends unknown[]>(
  callback: Callback<Args>,
  milliseconds: number,
): (...args: Args) => void {
  let isResting = false;
  let waiting: Args | undefined;

  const run = (args: Args) => {
    isResting = true;
    setTimeout(() => {
      isResting = false;
      if (waiting) {
        const next = waiting;
        waiting = undefined;
        run(next);
      }
    }, milliseconds);
    callback(...args);
  };

  return (...args) => (isResting ? (waiting = args) : run(args));
}
