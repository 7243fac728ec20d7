import type { CoreAlertHandle } from '@/services/dialogs/alert';
import { MANUAL_COMPLETION } from '@/services/course/course-offline';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { updateStoredSite } from '@/services/sites/stored-sites';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { Refusal, siteInfo } from '@/testing/site';
import { takeOverFormerWork } from './former-work';
import { CoreOfflineSend } from './offline-send';
import { type CoreOfflineEntry, OfflineStore } from './offline-store';
import { DRAFT_FILES } from './offline-table';
import type { CoreOfflineWork } from './offline-work';

const OLD = 'https://old.example';
const NEW = 'https://new.example';
const TEXT: CoreOfflineWork<{ title: string }> = { name: 'test_text', send: async () => {} };

describe('What was written for a site that says it has moved', () => {
  let accounts: TestAccounts;
  let former: string;
  /** Whether the old address says where the site is. Before, it keeps silent. */
  let tellsWhere: boolean;
  /** What they answer; nothing when the question closes without an answer. */
  const ask = vi.fn<(question?: string) => boolean | undefined>();

  beforeEach(async () => {
    accounts = new TestAccounts();
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(Translate, 'instant').mockImplementation(
      (key, params = {}) => `${key}: ${Object.values(params).join(' ')}`,
    );
    ask.mockReset().mockReturnValue(false);
    vi.spyOn(CoreDomUtils, 'showAlertWithOptions').mockImplementation(
      async ({ message, buttons, comesUnasked }) => {
        // No key that somebody presses just then may answer it.
        expect(comesUnasked).toBe(true);
        const answer = ask(message);
        if (answer !== undefined) {
          buttons[Number(answer)].handler!(undefined);
        }

        return { onDidDismiss: async () => {} } as CoreAlertHandle;
      },
    );
    accounts.sites.answers.tool_mobile_get_public_config = (_, { url }) => ({
      wwwroot: url,
      sitename: 'School',
      typeoflogin: 1,
    });
    former = await accounts.signIn(OLD);
    await write('Crabs');

    tellsWhere = false;
    const answer = globalThis.fetch;
    vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
      if (!address.startsWith(OLD)) {
        return answer(address, request);
      }
      if (!tellsWhere || request.redirect === 'error') {
        throw new TypeError('Failed to fetch');
      }
      const url = { value: address.replace(OLD, NEW) };

      return Object.defineProperties(Response.json({}), { redirected: { value: true }, url });
    });
  });

  const write = (id: string, title = id) =>
    CoreOfflineSend.run(TEXT, {
      ...{ siteId: former, id, group: '7' },
      ...{ data: { title }, canSend: false },
    });
  const readWork = async (siteId: string) =>
    (await CoreOfflineSend.getEntries(TEXT, siteId)).map(({ data }) => data.title);

  const signInAgain = async () =>
    CoreSites.addSite(await CoreSites.identify({ siteUrl: OLD, token: 'new' }), former);

  it.each<[string, boolean, () => Promise<unknown>]>([
    ['use their account', false, () => CoreSites.updateSiteInfo(former)],
    ['sign in at the new address', true, () => CoreSites.newSite(NEW, 'new')],
    ['sign in again', true, signInAgain],
  ])('goes there only if its author wants it so: they %s', async (_, isLeft, enter) => {
    if (isLeft) {
      await CoreSites.logout({ forceLogout: true });
    }
    tellsWhere = true;
    await CoreUtils.ignoreErrors(enter());
    expect(ask).toHaveBeenCalledOnce();
    expect(ask.mock.lastCall![0]).toMatch(/old\.example new\.example.+ 1<br>“Crabs”</s);
    expect(await CoreSites.getSites([former])).toMatchObject([{ siteUrl: OLD }]);
    expect(await readWork(former)).toEqual(['Crabs']);

    // Nobody asks by the way once more.
    await CoreUtils.ignoreErrors(CoreSites.updateSiteInfo(CoreSites.getCurrentSiteId()));
    await takeOverFormerWork(CoreSites.getCurrentSiteId());
    expect(ask).toHaveBeenCalledOnce();

    ask.mockReturnValue(true);
    expect(await signInAgain()).toBe(former);
    expect(ask).toHaveBeenCalledTimes(2);
    expect(await CoreSites.getSites([former])).toMatchObject([{ siteUrl: NEW }]);
  });

  it('waits for an answer, also when the question closes without one', async () => {
    tellsWhere = true;
    ask.mockReturnValue(undefined);
    await expect(CoreSites.updateSiteInfo(former)).rejects.toThrow();
    expect(await CoreSites.getSites([former])).toMatchObject([{ siteUrl: OLD }]);

    ask.mockReturnValue(true);
    await CoreSites.updateSiteInfo(former);
    expect(await CoreSites.getSites([former])).toMatchObject([{ siteUrl: NEW }]);
  });

  it('goes along when they have agreed in another tab meanwhile', async () => {
    tellsWhere = true;
    ask.mockImplementation(() => {
      void updateStoredSite(former, { siteUrl: NEW });
      return undefined;
    });
    await CoreSites.updateSiteInfo(former);
    expect((await CoreSites.getSite(former)).getURL()).toBe(NEW);
  });

  it('goes there after one question, though they have to sign in there', async () => {
    tellsWhere = true;
    ask.mockReturnValue(true);
    accounts.sites.answers.core_site_get_info = () => {
      throw new Refusal('sessionended');
    };
    await expect(CoreSites.updateSiteInfo(former)).rejects.toThrow();
    accounts.sites.answers.core_site_get_info = (_, { url }) => siteInfo(url);
    expect(await CoreSites.newSite(NEW, 'new')).toBe(former);
    expect(await readWork(former)).toEqual(['Crabs']);
    expect(ask).toHaveBeenCalledOnce();
  });

  it('follows them to the account that they use there, once the old address tells where that is', async () => {
    await CoreSites.logout({ forceLogout: true });
    const present = await accounts.signIn(NEW);
    ask.mockReturnValue(true);
    await takeOverFormerWork(present);
    expect([await readWork(former), await readWork(present)]).toEqual([['Crabs'], []]);

    // What a page had no time for comes along, or people would be asked again and again.
    const left = { id: 'Tides', group: '7', files: [], version: '1', created: 1, saved: 1 };
    const name = `offline_send ${former} ${TEXT.name} 1`;
    localStorage.setItem(name, JSON.stringify({ ...left, data: { title: 'Tides' } }));
    tellsWhere = true;
    await takeOverFormerWork(present);
    await takeOverFormerWork(present);
    expect([await readWork(former), await readWork(present)]).toEqual([[], ['Crabs', 'Tides']]);
    expect(ask).toHaveBeenCalledOnce();
  });

  it('follows what waits under the same id in the other account, such as results of one activity', async () => {
    await CoreSites.logout({ forceLogout: true });
    const present = await accounts.signIn(NEW);
    const toSend = { siteId: present, id: 'Crabs', group: '7', data: { title: 'Eels' } };
    await CoreOfflineSend.run(TEXT, { ...toSend, canSend: false });
    ask.mockReturnValue(true);
    tellsWhere = true;
    await takeOverFormerWork(present);
    const [eels] = await CoreOfflineSend.getEntries(TEXT, present);
    expect(eels.data.title).toBe('Eels');

    await CoreOfflineSend.sendStored(TEXT, present, eels);
    await takeOverFormerWork(present);
    expect(await readWork(present)).toEqual(['Crabs']);
  });

  it.each<[string, (mark: CoreOfflineEntry, siteId: string) => Promise<unknown>]>([
    [
      'sent',
      (mark, siteId) => CoreOfflineSend.sendStored(MANUAL_COMPLETION, siteId, mark as never),
    ],
    ['given up', ({ id }, siteId) => CoreOfflineSend.discard(MANUAL_COMPLETION, siteId, id)],
  ])('leaves out a mark when a later one was %s in the other account', async (_, end) => {
    accounts.sites.answers.core_completion_update_manual = () => ({ status: true });
    const mark = (siteId: string, completed: boolean) =>
      CoreOfflineSend.run(MANUAL_COMPLETION, {
        ...{ siteId, id: '5', group: '2', canSend: false },
        data: { cmid: 5, courseId: 2, completed, time: 1 },
      });
    await mark(former, true);
    await CoreSites.logout({ forceLogout: true });
    const present = await accounts.signIn(NEW);
    await mark(present, false);
    ask.mockReturnValue(true);
    tellsWhere = true;
    await takeOverFormerWork(present);
    const [last] = await CoreOfflineSend.getEntries(MANUAL_COMPLETION, present);
    expect(last.data.completed).toBe(false);

    await end(last, present);
    await takeOverFormerWork(present);
    expect(await CoreOfflineSend.getEntries(MANUAL_COMPLETION, present)).toEqual([]);
  });

  it('leaves drafts their files', async () => {
    const files = { name: DRAFT_FILES, isNoLoss: true, send: async () => {} };
    const draft = { siteId: former, id: 'mod_forum_reply new 7', data: '', canSend: false };
    await CoreOfflineSend.run(files, draft);
    await CoreSites.logout({ forceLogout: true });
    const present = await accounts.signIn(NEW);
    ask.mockReturnValue(true);
    tellsWhere = true;
    await takeOverFormerWork(present);
    expect(await readWork(present)).toEqual(['Crabs']);
    expect(await CoreOfflineSend.getEntry(files, former, draft.id)).toBeDefined();
  });

  it.each<[string, number, (present: string) => Promise<unknown>]>([
    ['goes on without another question', 1, async () => undefined],
    ['goes as it was written last', 2, () => write('Crabs', 'Eels')],
    ['comes back if its new account leaves the device', 1, (id) => CoreSites.deleteSite(id)],
  ])('%s, when the app was closed on the way', async (_, questions, happen) => {
    await CoreSites.logout({ forceLogout: true });
    const present = await accounts.signIn(NEW);
    ask.mockReturnValue(true);
    tellsWhere = true;
    vi.spyOn(OfflineStore.prototype, 'put').mockRejectedValueOnce(new Error('The app was closed'));
    await expect(takeOverFormerWork(present)).rejects.toThrow('closed');

    await happen(present);
    const isThere = (await CoreSites.getSites([present])).length > 0;
    const owner = isThere ? present : former;
    await takeOverFormerWork(owner);
    expect(await readWork(owner)).toEqual([questions > 1 ? 'Eels' : 'Crabs']);
    expect(ask).toHaveBeenCalledTimes(questions);
  });

  it.each(['put', 'delete'] as const)(
    'is in one account at each moment, also when the app is closed on the way: at "%s"',
    async (step) => {
      await write('Tides');
      await CoreSites.logout({ forceLogout: true });
      const present = await accounts.signIn(NEW);
      ask.mockReturnValue(true);
      tellsWhere = true;
      vi.spyOn(OfflineStore.prototype, step).mockRejectedValueOnce(new Error('The app was closed'));
      await expect(takeOverFormerWork(present)).rejects.toThrow('closed');
      expect([await readWork(former), await readWork(present)]).toEqual([[], []]);

      // Meanwhile, they sign in there again, and write more.
      await CoreSites.setSiteLoggedOut(former, false);
      await write('Shells');
      await takeOverFormerWork(present);
      expect(await readWork(former)).toEqual(['Shells']);
      expect(await readWork(present)).toEqual(['Crabs', 'Tides']);
      expect(ask).toHaveBeenCalledOnce();
    },
  );
});
