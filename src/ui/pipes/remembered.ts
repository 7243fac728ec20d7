/**
 * For pipes whose text also depends on the time: they are asked whenever the screen is looked at. The function runs again
 * when its value or the time is another one.
 */
export function remembered<Value>(
  write: (value: Value, time: number) => string,
): (value: Value, time: number) => string {
  let last: { value: Value; time: number; text: string } | undefined;

  return (value, time) => {
    if (last?.value !== value || last.time !== time) {
      last = { value, time, text: write(value, time) };
    }

    return last.text;
  };
}
