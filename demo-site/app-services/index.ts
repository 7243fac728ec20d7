import { refuse } from '../core/refusal.ts';
import { feature } from '../feature.ts';
import { listings } from './seed.ts';

/** How long the finder takes to answer a search for "lambat" ("slow"). */
const slowness = 3_000;

/**
 * What the maker of the app offers: the site finder, and a place for feedback and error reports.
 * Every copy of the site does, so that each test can have its own.
 */
export default feature({
  name: 'app-services',
  seed: () => ({}),

  openFunctions: {
    local_apps_find_sites: async ({ search }, { site }) => {
      const wanted = search.trim().toLowerCase();
      if (wanted === 'gagal') {
        refuse('servererror');
      }
      if (wanted === 'lambat') {
        await new Promise((resolve) => setTimeout(resolve, slowness));
      }
      return listings
        .filter(
          (listing) =>
            wanted === 'lambat' ||
            [listing.url, listing.name, listing.alias, listing.city].some((text) =>
              text?.toLowerCase().includes(wanted),
            ),
        )
        .map(({ color, url, ...listing }) => ({
          ...listing,
          url: new URL(`/${url}`, site.url).href,
          imageurl: `${site.url}/pluginfile/1/local_apps/listing/0/${color.slice(1)}.svg`,
        }));
    },

    local_apps_submit_feedback: ({ feedbacktext }) =>
      feedbacktext ? { status: true } : refuse('invalidparameter'),

    local_apps_report_error: ({ siteurl }) =>
      siteurl ? { status: true } : refuse('invalidparameter'),
  },

  files: {
    local_apps: ({ path }) => {
      const listing = listings.find(({ color }) => path === `${color.slice(1)}.svg`);
      return (
        listing && {
          filename: path,
          content: emblem(listing.name!.split(' ').at(-1)![0], listing.color),
        }
      );
    },
  },
});

function emblem(letter: string, color: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><path d="M12 10h72v40c0 20-16 30-36 38-20-8-36-18-36-38z" fill="${color}"/><text x="48" y="62" font-family="system-ui, sans-serif" font-size="44" font-weight="700" text-anchor="middle" fill="#fff">${letter}</text></svg>`;
}
