/** Adds two time spans as packages write them: "00:05:30.50" or "100:15:00". An empty one takes no time. */
export function addTime(first: string, second: string): string {
  const total = hundredthsOf(first) + hundredthsOf(second);
  const seconds = Math.floor(total / 100);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  const fraction = total % 100;

  return parts.map(twoDigits).join(':') + (fraction ? `.${twoDigits(fraction)}` : '');
}

function hundredthsOf(span: string): number {
  const [, hours = 0, minutes = 0, seconds = 0, fraction = ''] =
    /^(\d+):(\d+):(\d+)(?:.(\d{1,2}))?$/.exec(span) ?? [];

  return (
    ((Number(hours) * 60 + Number(minutes)) * 60 + Number(seconds)) * 100 +
    Number(fraction.padEnd(2, '0'))
  );
}

const twoDigits = (number: number) => String(number).padStart(2, '0');
