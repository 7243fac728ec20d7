/*
 * Adds an activity whose two methods each answer after four seconds. `kinds` from the script of
 * `init` stands in the markup of `view`, beside the words from `otherdata`.
 */
import { setTimeout } from 'node:timers/promises';
import { troubledActivity } from './troubled.ts';

const SLOW = 4000;

/* It takes long to start and to answer, and its `canLeave` fails. */
export default troubledActivity(
  'mod_seedbank',
  { id: 3312, name: { en: 'Seed bank', id: 'Bank benih' } },
  {
    // With `ref: false` a waiting timer doesn't keep the Node process alive.
    init: () => setTimeout(SLOW, { javascript: 'return { kinds: 42 };' }, { ref: false }),
    view: (_, { say }) =>
      setTimeout(
        SLOW,
        {
          html: '<p>{{ kinds }} {{ CONTENT_OTHERDATA.words }}</p>',
          otherdata: {
            words: say({ en: 'kinds of seed are in store.', id: 'jenis benih tersedia.' }),
          },
          javascript: 'this.canLeave = () => this.order.isSaved;',
        },
        { ref: false },
      ),
  },
);
