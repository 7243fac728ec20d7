import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { AddonMessagesFollower } from './changes';

const SECOND = 1000;

describe('AddonMessagesChanges', () => {
  let accounts: TestAccounts;
  let follower: AddonMessagesFollower;
  /** How often the site is asked within so many seconds. */
  const countQuestions = async (seconds: number) => {
    const { requests } = accounts.sites;
    requests.length = 0;
    for (let second = 0; second < seconds; second++) {
      vi.advanceTimersByTime(SECOND);
      for (let turn = 0; turn < 5; turn++) {
        await new Promise((resolve) => setImmediate(resolve));
      }
    }
    return requests.flat().filter((name) => name === 'core_message_get_version').length;
  };

  beforeEach(async () => {
    accounts = new TestAccounts();
    accounts.sites.answers.core_message_get_version = () => ({ version: 1 });
    const siteId = await accounts.signIn('https://school.example');
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    follower = new AddonMessagesFollower(siteId, 3 * SECOND, async () => {});
    void follower.start();
    expect(await countQuestions(30)).toBeGreaterThan(8);
  });
  afterEach(() => {
    follower.stop();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('gives a site that fails more and more time, and goes on by itself', async () => {
    accounts.sites.isOffline = true;
    expect(await countQuestions(600)).toBeLessThan(16);
    accounts.sites.isOffline = false;
    await countQuestions(120);
    expect(await countQuestions(30)).toBeGreaterThan(8);
  });

  it('asks nothing more with a token that has ended, and at once with the next one', async () => {
    accounts.sites.answers.core_message_get_version = () => {
      throw new Refusal('sessionended');
    };
    await countQuestions(10);
    expect(await countQuestions(600)).toBe(0);

    vi.useRealTimers();
    accounts.sites.answers.core_message_get_version = () => ({ version: 2 });
    await accounts.signIn('https://school.example');
    const { requests } = accounts.sites;
    await vi.waitFor(() => expect(requests.flat()).toContain('core_message_get_version'));
  });
});
