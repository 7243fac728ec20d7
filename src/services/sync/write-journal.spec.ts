import { notReachedError } from '@/services/sites/failures';
import type { SiteFunction } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { WriteJournal, type WriteStep } from './write-journal';

declare global {
  interface SiteFunctions {
    test_add_text: SiteFunction<{ text: string }, { id: number }>;
    test_change_text: SiteFunction<{ id: number; text: string }, { status: boolean }>;
  }
}

/** A site that keeps one text. It remembers the keys of writes, as sites do. */
class TestSite {
  text = '';
  /** What happens to the next write, before its answer gets lost. */
  losing?: 'after the work' | 'before the work';
  /** Lets a write that was lost on its way arrive after all. */
  arriveLate?: () => void;
  private readonly outcomes = new Map<string, object>();

  wsAvailable = () => true;

  async write(
    name: string,
    params: { key: string; text: string },
    { writeKey = '' } = {},
  ): Promise<object> {
    if (name === 'core_site_get_write_outcome') {
      const outcome = this.outcomes.get(params.key) ?? { done: false };
      this.outcomes.set(params.key, outcome);
      return outcome;
    }
    const { losing } = this;
    this.losing = undefined;
    const work = () => {
      if (!this.outcomes.has(writeKey)) {
        this.text = params.text;
        this.outcomes.set(writeKey, { done: true, answer: { id: 1 } });
      }
    };
    if (losing === 'before the work') {
      this.arriveLate = work;
    } else {
      work();
    }
    if (losing) {
      throw notReachedError();
    }
    return { id: 1 };
  }
}

describe('WriteJournal', () => {
  let site: TestSite;
  let steps: (WriteStep | null)[];

  beforeEach(() => {
    site = new TestSite();
    steps = [];
  });

  /** Tries to send a text, the same for all versions of one thing. */
  const send = (text: string) => {
    const ofThisTry = structuredClone(steps);
    const save = async () => void (steps = structuredClone(ofThisTry));
    const journal = new WriteJournal(site as unknown as CoreSite, text, ofThisTry, save);

    return journal.write(
      'test_add_text',
      { text },
      {
        change: ({ id }, params) => ({
          function: 'test_change_text',
          params: { id, ...params },
        }),
      },
    );
  };
  const lose = async (text: string, when: TestSite['losing']) => {
    site.losing = when;
    await expect(send(text)).rejects.toThrow();
  };

  it('sends a text again that was changed and changed back while no answer came', async () => {
    await lose('First', 'after the work');
    await lose('Second', 'after the work');
    await send('First');
    expect(site.text).toBe('First');
  });

  it('lets no former change arrive after a newer one', async () => {
    await send('First');
    await lose('Second', 'before the work');
    await send('Third');
    site.arriveLate!();
    expect(site.text).toBe('Third');
  });

  it('changes nothing when the site has that version', async () => {
    await send('First');
    await lose('Second', 'after the work');
    const write = vi.spyOn(site, 'write');
    await send('Second');
    expect(write.mock.calls.map(([name]) => name)).toEqual(['core_site_get_write_outcome']);
  });
});
