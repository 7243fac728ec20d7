import { refuse } from '../core/refusal.ts';
import { feature } from '../feature.ts';
import { courseCards } from './course-cards.ts';
import { dashboardBlocks } from './seed.ts';

export default feature({
  name: 'dashboard',
  seed: () => ({ blocks: structuredClone(dashboardBlocks) }),

  functions: {
    core_block_get_dashboard_blocks: ({ mypage = '__default', returncontents, userid }, call) => {
      const { site, user, data, say } = call;
      if (userid && userid !== user.id && !user.admin) {
        refuse('nopermissions');
      }
      const textOf = (text: Parameters<typeof say>[0] = '') =>
        say(text).replaceAll('@site', site.url);

      return {
        blocks: data.blocks
          // Nobody wants a title with nothing below.
          .filter(({ page, cards }) => page === mypage && (!cards || courseCards(cards, call)))
          .map(({ id, name, region, hidden, title, content, cards, footer, customfilters }) => ({
            instanceid: id,
            name,
            region,
            visible: !hidden,
            contents: returncontents
              ? {
                  title: textOf(title),
                  content: cards ? courseCards(cards, call) : textOf(content),
                  footer: textOf(footer),
                }
              : undefined,
            customfilters: customfilters?.map((filter) => ({ ...filter, name: say(filter.name) })),
          })),
      };
    },
  },
});
