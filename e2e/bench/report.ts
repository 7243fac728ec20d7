/** Says how the best measured time compares with that of something plain in the same run, since machines differ. */
export function report(what: string, times: number[], plainTimes: number[], limit: number): void {
  const ratio = Math.min(...times) / Math.min(...plainTimes);
  const verdict = ratio <= limit ? 'good' : 'TOO SLOW';

  process.stdout.write(
    `${what}: ${ratio.toFixed(2)} times the plain way; at most ${limit}: ${verdict}\n`,
  );
}
