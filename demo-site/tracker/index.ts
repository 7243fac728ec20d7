import { html } from '../core/html.ts';
import type { DemoSite } from '../core/site.ts';
import { feature } from '../feature.ts';

/** What is counted, by the field of a request that names it. */
const KINDS = ['url', 'download', 'link'];

interface Data {
  counts: { address: string; name: string; count: number }[];
}

/** The school's web tracker, which counts what people look at. */
export default feature({
  name: 'tracker',
  seed: (): Data => ({ counts: [] }),

  pages: {
    '/tracker/matomo.php': ({ form, data }) => {
      const address = KINDS.map((kind) => form?.get(kind)).find(Boolean);
      if (form?.get('rec') === '1' && typeof address === 'string') {
        const known = data.counts.find((entry) => entry.address === address);
        if (known) {
          known.count++;
        } else {
          data.counts.push({ address, name: String(form.get('action_name') ?? ''), count: 1 });
        }
      }
      return { file: { filename: 'counted.txt', content: 'OK' } };
    },

    '/tracker/index.php': ({ data }) => ({
      title: { en: 'What people look at', id: 'Yang dilihat orang' },
      body: html`<ul>
        ${data.counts
          .toSorted((a, b) => b.count - a.count)
          .map(({ address, name, count }) => html`<li>${count} × ${name} (${address})</li>`)}
      </ul>`,
    }),
  },
});

/** The settings by which a site tells the app of its tracker. */
export function trackerConfig({ url, settings }: DemoSite): Record<string, string> {
  const trackingUrl = `${url}/tracker`;
  const tracker = { enabled: true, trackingUrl, siteId: 1, staticParams: { _id: '' } };

  return settings.hasTracker ? { tool_mobile_tracker: JSON.stringify(tracker) } : {};
}
