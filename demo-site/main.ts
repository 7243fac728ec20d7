/*
 * Starts the current and the old demo site with options from the command line, prints their
 * addresses, and runs until a signal stops them.
 */
import { parseArgs } from 'node:util';
import { startDemoSites } from './server.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8101' },
    'old-port': { type: 'string', default: '8102' },
    'app-url': { type: 'string' },
    test: { type: 'boolean', default: false },
    keep: { type: 'string' },
  },
});

const sites = await startDemoSites({
  port: Number(values.port),
  oldPort: Number(values['old-port']),
  appUrl: values['app-url'],
  test: values.test,
  keep: values.keep,
  onMail: ({ to, subject, link }) => console.log(`E-mail to ${to}: ${subject}\n  ${link}`),
});
console.log(`Demo site: ${sites.current}/school`);
console.log(`Old demo site: ${sites.old}/school`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // Exits only after the sites have stopped. The handler is gone after its first use, so repeating
  // the same signal ends the process at once.
  process.once(signal, () => void sites.stop().then(() => process.exit()));
}
