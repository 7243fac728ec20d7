import { CoreSites } from '../sites/sites';
import { CoreSiteItemsSource } from './site-items-source';

interface Word {
  word: string;
}

/** Words in pages of two, of which some wait on this device. */
class Words extends CoreSiteItemsSource<Word, { start: string }, { count: number }> {
  override choice = { start: '' };
  waiting: Word[] = [];
  isOffline = false;
  preparations = 0;
  delay?: Promise<void>;

  getItemPath({ word }: Word): string {
    return word;
  }

  protected override async prepare(): Promise<void> {
    this.preparations++;
  }

  protected override async readUnsent(): Promise<Word[]> {
    return this.waiting;
  }

  protected async readPage(page: number) {
    const { start } = this.choice;
    await this.delay;
    if (this.isOffline) {
      throw new Error('offline');
    }
    const words = ['ant', 'bee', 'bat', 'cat', 'cow'].filter((word) => word.startsWith(start));
    const end = page * 2 + 2;
    return {
      items: words.slice(page * 2, end).map((word) => ({ word })),
      hasMoreItems: words.length > end,
      about: { count: words.length },
    };
  }
}

const wordsOf = (source: Words) => source.getItems()?.map(({ word }) => word);

describe('What people collect', () => {
  let words: Words;

  beforeEach(() => {
    vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('one');
    words = new Words();
  });

  it('comes back as far as it was read, with what waits before it', async () => {
    await words.load();
    await words.load();
    words.waiting = [{ word: 'new' }];
    await words.reload();
    expect(wordsOf(words)).toEqual(['new', 'ant', 'bee', 'bat', 'cat']);
    expect(
      words
        .getItems()!
        .map((word) => words.isUnsent(word))
        .indexOf(false),
    ).toBe(1);
    await words.load();
    expect(wordsOf(words)).toEqual(['new', 'ant', 'bee', 'bat', 'cat', 'cow']);
  });

  it('begins anew for another choice, and returns to the former when that can’t be had', async () => {
    await words.load();
    await words.load();
    words.choice = { start: 'c' };
    await words.reload();
    expect(wordsOf(words)).toEqual(['cat', 'cow']);
    expect(words.preparations).toBe(1);

    words.isOffline = true;
    words.choice = { start: 'b' };
    await expect(words.reload()).rejects.toThrow('offline');
    words.returnToLoadedChoice();
    expect(words.choice).toEqual({ start: 'c' });
    expect(wordsOf(words)).toEqual(['cat', 'cow']);
  });

  it('has the number that belongs to what is shown, though an older answer comes last', async () => {
    let answer!: () => void;
    words.delay = new Promise((resolve) => (answer = resolve));
    const all = words.reload();
    await new Promise((resolve) => setTimeout(resolve));
    words.delay = undefined;
    words.choice = { start: 'c' };
    await words.reload();
    answer();
    await all;
    expect(wordsOf(words)).toEqual(['cat', 'cow']);
    expect(words.about).toEqual({ count: 2 });
  });

  it('is what waits alone while the site can’t be reached', async () => {
    words.isOffline = true;
    words.waiting = [{ word: 'new' }];
    await words.load();
    expect(wordsOf(words)).toEqual(['new']);
    expect(words.problem).toBe('offline');
  });
});
