import { nameOnOneLine } from './event';
import { AddonCalendarHelper } from './services/helper';

it.each([
  ['Learn <table>', 'Learn <table>'],
  ['Arts &amp; crafts: 3 &lt; 4', 'Arts & crafts: 3 < 4'],
  ['End with &lt;/p&gt; &amp;amp; save', 'End with </p> &amp; save'],
  ['<i class="multilang" lang="id">Seni</i> <i class="multilang" lang="en">Arts</i>', 'Arts'],
])(
  'shows names of events as people mean them, also where sites send markup: %s',
  async (name, shown) => {
    const event = await AddonCalendarHelper.formatEventData({ name, eventtype: 'user' } as never);
    expect(event.name).toBe(shown);
    expect(nameOnOneLine(event.name)).toBe(shown);
  },
);
