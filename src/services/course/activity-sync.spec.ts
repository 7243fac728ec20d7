import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToastsService } from '@/services/dialogs/toasts';
import { CoreCanceledError, CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { TestAccounts } from '@/testing/accounts';
import { makeModule } from '@/testing/courses';
import { CoreActivitySync } from './activity-sync';

const POLL = 3;

describe('CoreActivitySync', () => {
  let refusal: string | undefined;
  const invalidateContent = vi.fn(async () => {});
  const STEP: CoreOfflineWork<string> = {
    name: 'test_step',
    getSequence: (text) => text[0],
    async send() {
      if (refusal) {
        throw new CoreWSError({ message: refusal, errorcode: 'closed' });
      }
    },
  };
  const provider = {
    modName: 'poll',
    component: 'mod_poll',
    isPluginEnabled: async () => true,
    invalidateContent,
  };
  const sync = new CoreActivitySync(provider, [STEP]);
  const store = (data: string) =>
    sync.send(STEP, { id: data, instance: POLL, data, canSend: false });
  const waiting = async () => (await sync.getUnsent(POLL)).map(({ entry }) => entry.id);

  beforeEach(async () => {
    const accounts = new TestAccounts();
    await accounts.signIn('https://school.example');
    const module = { ...makeModule(7), course: 2 };
    accounts.sites.answers.core_course_get_module = () => module;
    accounts.sites.answers.core_course_get_module_by_instance = () => module;
    vi.spyOn(CoreToastsService.prototype, 'show').mockResolvedValue({ dismiss: async () => {} });
    refusal = 'It is closed.';
  });
  afterEach(() => vi.unstubAllGlobals());

  it('has what is stored expire with a refusal, not each time an old one is met', async () => {
    await expect(sync.send(STEP, { id: 'a1', instance: POLL, data: 'a1' })).rejects.toThrow(
      refusal,
    );
    expect(invalidateContent).toHaveBeenCalledTimes(1);

    await store('a1');
    await sync.syncActivity(POLL);
    expect(invalidateContent).toHaveBeenCalledTimes(2);

    await sync.syncActivity(POLL);
    await sync.syncActivity(POLL, undefined, true);
    expect(invalidateContent).toHaveBeenCalledTimes(2);
  });

  it('gives up what can’t be sent without a refused piece, and nothing else', async () => {
    for (const step of ['a1', 'a2', 'b1', 'a3']) {
      await store(step);
    }
    const [, second] = await sync.getUnsent(POLL);

    await sync.discard(POLL, second, CoreSites.getCurrentSiteId());
    expect(await waiting()).toEqual(['a1', 'b1']);
  });

  it('asks about a title as somebody has typed it', async () => {
    const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockRejectedValue(new CoreCanceledError());
    vi.spyOn(Translate, 'instant').mockImplementation((key, params) => `${key} ${params?.$a}`);
    await sync.delete(STEP, { id: 'a1', instance: POLL, title: 'Learn <table>' });
    expect(ask.mock.lastCall![0]).toContain('Learn &#60;table&#62;');
  });
});
