import { CoreDb } from '@/services/db/db';
import { CoreToastsService } from '@/services/dialogs/toasts';
import { CoreSilentError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { notReachedError } from '@/services/sites/failures';
import type { SiteFile, SiteFunction } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { Refusal, type TestSites } from '@/testing/site';
import { CoreOfflineSend, CoreOfflineSendProvider } from './offline-send';
import { OfflineStore } from './offline-store';
import type { CoreOfflineWork } from './offline-work';

declare global {
  interface SiteFunctions {
    test_get_files: SiteFunction<Record<never, never>, { files: SiteFile[] }>;
    test_say: SiteFunction<{ text: string }, { id: number }>;
  }
}

const refusal = new CoreWSError({ message: 'Not now.', errorcode: 'nopermissions' });

describe('CoreOfflineSend', () => {
  let siteId: string;
  let sites: TestSites;
  let onSite: string[];
  /** How the site meets the next texts; after these, it takes them at once. */
  let answers: (() => Promise<unknown>)[];

  const TEXT: CoreOfflineWork<string, string> = {
    name: 'test_text',
    inOrder: true,
    getItemId: (id) => id,
    async send({ id, data }) {
      await answers.shift()?.();
      onSite.push(data);
      return id;
    },
  };
  const waiting = (sender: Pick<CoreOfflineSendProvider, 'getEntries'> = CoreOfflineSend) =>
    sender.getEntries(TEXT, siteId);

  beforeEach(async () => {
    const accounts = new TestAccounts();
    ({ sites } = accounts);
    sites.answers.test_get_files = () => ({ files: [] });
    siteId = await accounts.signIn('https://school.example');
    onSite = [];
    answers = [];
    vi.spyOn(CoreToastsService.prototype, 'show').mockResolvedValue({ dismiss: async () => {} });
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it.each([
    ['takes it', undefined, ['Crabs'], []],
    ['never answers the first call', notReachedError, ['Crabs'], []],
    ['refuses it', () => refusal, [], [{ data: 'Crabs', problem: 'Not now.', isBeingSent: false }]],
  ])('goes on alone when a slow site %s', async (_, getError, sent, left) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    let answer: (() => void) | undefined;
    answers = [
      () =>
        new Promise<void>((take, fail) => (answer = () => (getError ? fail(getError()) : take()))),
    ];
    const onNews = vi.fn();
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs', onNews });
    await vi.waitUntil(() => answer);
    await vi.advanceTimersByTimeAsync(4000);
    expect(await running).toEqual({ state: 'stored', isBeingSent: true });
    expect(await waiting()).toMatchObject([{ isBeingSent: true }]);

    answer!();
    await vi.waitFor(() => expect(onNews).toHaveBeenCalledWith(sent.length ? 'sent' : 'refused'));
    expect(onSite).toEqual(sent);
    expect(await waiting()).toMatchObject(left);
  });

  it('says of what can’t wait here why it wasn’t sent', async () => {
    const ended = new CoreSiteError({ message: 'Sign in again.', errorcode: 'sessionended' });
    answers = [() => Promise.reject(ended)];
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs', canStore: false });
    await expect(running).rejects.toBe(ended);
  });

  it('tells at once what the site refuses: something has changed there', async () => {
    answers = [() => Promise.reject(refusal)];
    const onNews = vi.fn();
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs', onNews });
    await expect(running).rejects.toBe(refusal);
    expect(onNews).toHaveBeenCalledWith('refused');
  });

  it('leaves a refusal to the form that waits, also when it is synchronised meanwhile', async () => {
    const { promise, reject } = Promise.withResolvers<void>();
    answers = [() => promise];
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs' });
    await vi.waitUntil(() => !answers.length);
    const [entry] = await waiting();
    const synchronising = CoreOfflineSend.sendStored(TEXT, siteId, entry);
    reject(refusal);
    await expect(running).rejects.toBe(refusal);
    await expect(synchronising).rejects.toBeInstanceOf(CoreSilentError);
  });

  it('forgets a refusal with the next try, whose answer may get lost', async () => {
    const SAID: CoreOfflineWork<string> = {
      name: 'test_said',
      send: ({ data: text, write }) => write('test_say', { text }),
    };
    await CoreOfflineSend.run(SAID, { siteId, id: '1', data: 'Crabs', canSend: false });
    const problems: (string | null)[] = [];
    for (const error of [new Refusal('nopermissions'), new Error('The answer gets lost')]) {
      sites.answers.test_say = () => Promise.reject(error);
      const [entry] = await CoreOfflineSend.getEntries(SAID, siteId);
      await CoreOfflineSend.sendStored(SAID, siteId, entry).catch(() => undefined);
      problems.push((await CoreOfflineSend.getEntry(SAID, siteId, '1'))!.problem);
    }
    expect(problems).toEqual([expect.any(String), null]);
  });

  it.each([
    ['its answer got lost', false],
    ['there was no room to note that it was sent', true],
  ])('sends a thing that can’t wait here once, also after a reload: %s', async (_, isAnswered) => {
    const SAID: CoreOfflineWork<string, { id: number }> = {
      name: 'test_said',
      getItemId: ({ id }) => id,
      send: ({ data: text, write }) => write('test_say', { text }),
    };
    vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
    const say = vi.fn(async () => (isAnswered ? { id: 1 } : Promise.reject(new Error('Lost'))));
    sites.answers.test_say = say;
    sites.answers.core_site_get_write_outcome = () => ({ done: true, answer: { id: 1 } });
    vi.spyOn(OfflineStore.prototype, 'noteSent').mockRejectedValueOnce(new Error('No room'));
    const toSend = { siteId, id: '1', data: 'Crabs', canStore: false };
    await CoreUtils.ignoreErrors(CoreOfflineSend.run(SAID, toSend));

    say.mockClear();
    const { answer } = (await new CoreOfflineSendProvider().run(SAID, toSend)) as {
      answer: unknown;
    };
    expect(answer).toEqual({ id: 1 });
    expect(say).not.toHaveBeenCalled();
  });

  it('lets no older version follow what was sent while the device was full', async () => {
    const save = (data: string, canSend: boolean) =>
      CoreOfflineSend.run(TEXT, { siteId, id: '1', data, canSend });
    await save('Crab', false);
    vi.spyOn(OfflineStore.prototype, 'put').mockRejectedValueOnce(new Error('No room'));
    await save('Crabs', true);
    expect(onSite).toEqual(['Crabs']);
    expect(await waiting()).toEqual([]);
  });

  it('sends what a full device had no room for once, and nothing older over it, when its answer gets lost', async () => {
    const SAID: CoreOfflineWork<string, { id: number }> = {
      name: 'test_said',
      getItemId: ({ id }) => id,
      send: ({ data: text, write }) => write('test_say', { text }),
    };
    vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
    const say = vi.fn(() => Promise.reject(new Error('Lost')));
    sites.answers.test_say = say;
    sites.answers.core_site_get_write_outcome = () => ({ done: true, answer: { id: 1 } });
    const save = (data: string, canSend = true) =>
      CoreOfflineSend.run(SAID, { siteId, id: '1', data, canSend });
    await save('Crab', false);
    vi.spyOn(OfflineStore.prototype, 'put')
      .mockRejectedValueOnce(new Error('No room'))
      .mockRejectedValueOnce(new Error('No room'));
    await expect(save('Crabs')).rejects.toThrow('No room');
    expect(await CoreOfflineSend.getEntries(SAID, siteId)).toMatchObject([
      { data: 'Crab', problem: 'No room' },
    ]);

    say.mockClear();
    expect(await save('Crabs')).toEqual({ state: 'sent', answer: { id: 1 } });
    expect(say).not.toHaveBeenCalled();
    expect(await CoreOfflineSend.getEntries(SAID, siteId)).toEqual([]);
  });

  it('asks what has become of a version without an answer before a newer one leaves, also after an earlier one was sent', async () => {
    const SAID: CoreOfflineWork<string> = {
      name: 'test_said',
      send: ({ data, write }) => write('test_say', { text: data }),
    };
    const ask = vi.fn(() => ({ done: false, answer: null }));
    const say = vi.fn().mockRejectedValue(new Error('lost')).mockResolvedValueOnce({ id: 1 });
    Object.assign(sites.answers, { core_site_get_write_outcome: ask, test_say: say });
    vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
    for (const data of ['Crabs', 'Eels', 'Fish']) {
      ask.mockClear();
      await CoreOfflineSend.run(SAID, { siteId, id: 'mine', data });
    }
    expect(ask).toHaveBeenCalled();
  });

  it('gives up a change that has never left, and says nothing of what the site had before', async () => {
    const SAID: CoreOfflineWork<string> = {
      name: 'test_said',
      send: ({ data: text, write }) => write('test_say', { text }),
    };
    sites.answers.test_say = () => ({ id: 7 });
    await CoreOfflineSend.run(SAID, { siteId, id: 'mine', data: 'Crabs' });
    await CoreOfflineSend.run(SAID, { siteId, id: 'mine', data: 'Shrimps', canSend: false });
    const telling = vi.spyOn(CoreToastsService.prototype, 'show');
    await CoreOfflineSend.discard(SAID, siteId, 'mine');
    expect(await CoreOfflineSend.getEntries(SAID, siteId)).toEqual([]);
    expect(await CoreOfflineSend.getWithdrawals([SAID], siteId)).toEqual([]);
    expect(telling).not.toHaveBeenCalled();

    // This one is sent while somebody makes up their mind.
    await CoreOfflineSend.run(SAID, { siteId, id: 'other', data: 'Crabs' });
    await CoreOfflineSend.discard(SAID, siteId, 'other');
    expect(telling).toHaveBeenCalledTimes(1);
  });

  it.each([
    ['for a moment isn’t overtaken', 1, ['One', 'Two', 'Three']],
    ['for good keeps no other back', 2, ['Two', 'Three']],
  ])('has it that what waits and is refused %s', async (_, times, expected) => {
    await CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'One', canSend: false });
    answers = Array.from({ length: times }, () => () => Promise.reject(refusal));

    await CoreOfflineSend.run(TEXT, { siteId, id: '2', data: 'Two' });
    expect(onSite).toEqual([]);
    await CoreOfflineSend.run(TEXT, { siteId, id: '3', data: 'Three' });
    expect(onSite).toEqual(expected);
  });

  it('stores what was saved in the last moment of a page, unless it got through', async () => {
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs', canSend: false });
    window.dispatchEvent(new Event('pagehide'));
    const leftBehind = Object.entries<string>({ ...localStorage });
    const openNextPage = () => {
      leftBehind.forEach(([name, value]) => localStorage.setItem(name, value));
      return new CoreOfflineSendProvider();
    };
    await running;
    await CoreDb.site(siteId).execute('delete from offline_entries');

    const next = openNextPage();
    const [entry] = await waiting(next);
    await next.sendStored(TEXT, siteId, entry);
    expect(onSite).toEqual(['Crabs']);
    expect(await waiting(openNextPage())).toEqual([]);
  });

  it('sends once what the next page has taken over, though somebody comes back to the former one', async () => {
    let wakeUp = () => {};
    const sleep = new Promise<void>((resolve) => (wakeUp = resolve));
    vi.spyOn(CoreFileUploader, 'waitForFiles').mockReturnValueOnce(sleep);
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs' });
    window.dispatchEvent(new Event('pagehide'));

    const next = new CoreOfflineSendProvider();
    const [entry] = await waiting(next);
    await next.sendStored(TEXT, siteId, entry);
    wakeUp();
    await running;
    expect(onSite).toEqual(['Crabs']);
    expect(await waiting()).toEqual([]);
  });

  it('leaves alone what was given up, though a killed browser brings it back', async () => {
    const running = CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs', canSend: false });
    window.dispatchEvent(new Event('pagehide'));
    const leftBehind = Object.entries<string>({ ...localStorage });
    await running;
    await CoreOfflineSend.discard(TEXT, siteId, '1');
    leftBehind.forEach(([name, value]) => localStorage.setItem(name, value));

    const next = new CoreOfflineSendProvider();
    expect(await waiting(next)).toEqual([]);
    await next.run(TEXT, { siteId, id: '1', data: 'Crabs', canSend: false });
    expect(await waiting(next)).toHaveLength(1);
  });

  it('takes over in the order of writing, past what can’t be read', async () => {
    const left = (id: string, saved: number) =>
      JSON.stringify({ id, group: '', data: id, files: [], created: saved, saved, version: id });
    ['{"id":', left('Two', 2), left('One', 1)].forEach((text, index) =>
      localStorage.setItem(`offline_send ${siteId} ${TEXT.name} ${index}`, text),
    );

    expect(await waiting()).toMatchObject([{ data: 'One' }, { data: 'Two' }]);
    localStorage.clear();
  });

  it('tells what has become of a thing, unless the site has passed over it for something newer', async () => {
    const updateAnswers = vi.fn();
    const isOvertaken = vi.fn().mockReturnValueOnce(false).mockReturnValueOnce(false);
    const PAGE: CoreOfflineWork<{ text: string; editid: string }, { overtaken: boolean }> = {
      name: 'test_page',
      updateAnswers,
      getItemId: () => 7,
      send: async () => ({ overtaken: isOvertaken() ?? true }),
    };
    for (const [id, editid] of [
      ['new', 'a'],
      ['7', 'b'],
      ['7', 'b'],
    ]) {
      await CoreOfflineSend.run(PAGE, {
        siteId,
        id,
        data: { text: id + isOvertaken.mock.calls.length, editid },
      });
    }
    expect(updateAnswers.mock.calls).toMatchObject([
      [{ id: 7, isNew: true, data: { text: 'new0' } }],
      [{ id: 7, isNew: false, data: { text: '71' } }],
    ]);
    expect(await CoreOfflineSend.getEditId(PAGE, siteId, '7')).toBe('b');
  });

  it('copies a file once, however often its text is saved', async () => {
    vi.spyOn(CoreFile, 'readFile').mockResolvedValue(new File([], 'crab.jpg'));
    const writing = vi
      .spyOn(CoreFile, 'writeFile')
      .mockImplementation(async (fullPath) => ({ name: 'crab.jpg', fullPath }));
    const removing = vi.spyOn(CoreFile, 'removeFolder').mockResolvedValue();
    const picked = [1, 2].map((number) => ({ name: 'crab.jpg', fullPath: `tmp/tab/${number}` }));
    const save = async (data: string, files: CoreFormFile[]) => {
      await CoreOfflineSend.run(TEXT, { siteId, id: '1', data, files, canSend: false });
      return (await waiting())[0].files.map((file) => (file as CoreLocalFile).fullPath);
    };

    const [first] = await save('Cra', picked.slice(0, 1));
    const both = await save('Crab', picked);
    expect(both[0]).toBe(first);
    expect(await save('Crabs', picked)).toEqual(both);
    expect(removing).not.toHaveBeenCalled();
    expect(await save('Crabs', picked.slice(1))).toEqual(both.slice(1));
    expect(removing).toHaveBeenCalledTimes(1);
    expect(writing).toHaveBeenCalledTimes(2);
  });

  it('has files of this device open from answers of the site, until it tells of its own', async () => {
    const file = new File(['Roots'], 'crab.txt');
    vi.spyOn(CoreFile, 'readFile').mockResolvedValue(file);
    vi.spyOn(CoreFile, 'writeFile').mockImplementation(async (path) => ({
      name: 'crab.txt',
      fullPath: path,
    }));
    const removing = vi.spyOn(CoreFile, 'removeFolder').mockResolvedValue();
    vi.stubGlobal('navigator', {
      onLine: true,
      locks: { request: (_: string, ...rest: ((lock: object) => unknown)[]) => rest.at(-1)!({}) },
    });
    const site = await CoreSites.getSite(siteId);
    const POST: CoreOfflineWork<string> = {
      name: 'test_post',
      updateAnswers: ({ files }) => site.foretellAnswer('test_get_files', {}, { files }, {}),
      send: async () => undefined,
    };
    const files = [{ name: 'crab.txt', fullPath: 'tmp/tab/1' }];
    await CoreOfflineSend.run(POST, { siteId, id: '1', data: 'Crabs', files });
    const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
    const [shown] = (await site.read('test_get_files', {}, { readingStrategy })).files;
    expect(shown).toMatchObject({ filename: 'crab.txt', filesize: 5, mimetype: 'text/plain' });
    expect(CoreUrl.isLocalFileUrl(shown.fileurl)).toBe(true);

    const kept = { name: 'crab.txt', fullPath: CoreFile.removeBasePath(shown.fileurl) };
    vi.spyOn(CoreFile, 'getFilesBelow').mockResolvedValue([kept]);
    const startAgain = () => new CoreOfflineSendProvider().getEntries(POST, siteId);
    await startAgain();
    expect(removing).not.toHaveBeenCalled();
    await site.read('test_get_files', {}, { getFromCache: false });
    await startAgain();
    await vi.waitFor(() => expect(removing).toHaveBeenCalledTimes(1));
  });

  it('has stored answers expire that can’t be brought up to date', async () => {
    const site = await CoreSites.getSite(siteId);
    const POST: CoreOfflineWork<string> = {
      name: 'test_post',
      updateAnswers: () => Promise.reject(new Error('An odd answer')),
      send: async () => undefined,
    };
    const read = () => site.read('test_get_files', {});
    await read();
    await CoreOfflineSend.run(POST, { siteId, id: '1', data: 'Crabs' });
    sites.requests.length = 0;
    await read();
    expect(sites.requests).toEqual([['test_get_files']]);
  });

  it('sends in a browser without local storage', async () => {
    vi.stubGlobal('localStorage', null);
    await CoreOfflineSend.run(TEXT, { siteId, id: '1', data: 'Crabs' });

    expect(onSite).toEqual(['Crabs']);
  });
});
