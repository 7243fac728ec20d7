import { TestBed } from '@angular/core/testing';

import { tellPresentAccounts } from '@/platform/present-accounts';
import { PrivateFiles } from '@/platform/private-files';
import { CoreConfig } from '@/services/config/config';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants, type CoreAppConfig } from '@/services/constants';
import { CORE_DB_CONNECTION, CoreDb } from '@/services/db/db';
import type { CoreDbState } from '@/services/db/messages';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError, CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { Refusal, siteInfo, TestSites } from '@/testing/site';
import {
  findBrowserSession,
  forgetBrowserSession,
  getBrowserSessions,
  noteBrowserSession,
} from './browser-sessions';
import { CoreSitesReadingStrategy } from './read-options';
import { CoreAccountPagesProvider, CoreLinkFollowerProvider } from './screens';
import { CoreSites, CoreSitesProvider } from './sites';
import { SITES_SCHEMA } from './sites-schema';
import { notePresentAccounts } from './stored-sites';

const SCHOOL = 'https://school.example';
const COLLEGE = 'https://college.example/learn';

describe('CoreSites', () => {
  let sites: TestSites;
  let events: string[];
  /** Whether the pages shown let people go. */
  let mayLeave: boolean;
  const links = { handleLink: vi.fn() };

  beforeEach(() => {
    CoreConstants.CONFIG = {
      versioncode: 45002,
      wsservice: 'app',
      sites: [],
      cache_update_frequency_usually: 420_000,
      wsrequestqueuelimit: 10,
      wsrequestqueuedelay: 0,
    } as Partial<CoreAppConfig> as CoreAppConfig;
    mayLeave = true;
    const pages = {
      leaveAccount: async () => void events.push('left'),
      mayLeavePages: async () => mayLeave,
      closePages: async () => void events.push('pages closed'),
      navigateToSiteHome: async () => true,
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: CoreAccountPagesProvider, useValue: pages },
        { provide: CoreLinkFollowerProvider, useValue: links },
      ],
    });
    sites = new TestSites();
    events = [];
    for (const name of [
      'login',
      'logout',
      'session_expired',
      'site_policy_not_agreed',
      'site_updated',
    ] as const) {
      CoreEvents.on(name, ({ siteId }) => {
        events.push(`${name} ${siteId === CoreSites.getCurrentSiteId() ? 'current' : 'other'}`);
      });
    }
  });

  afterEach(() => void vi.unstubAllGlobals());

  const seen = () => events.splice(0);

  it('stores a site with its secrets in the secure storage only, and returns to it at the next start', async () => {
    sites.answers.core_site_get_info = (_, { url }) =>
      siteInfo(url, { userprivateaccesskey: 'secret-file-key' });
    const id = await CoreSites.newSite(`${SCHOOL}/`, 'secret-token', 'secret-private');
    expect(seen()).toEqual(['login current']);
    expect(await CoreSites.getSites()).toMatchObject([
      { id, siteUrl: SCHOOL, siteUrlWithoutProtocol: 'school.example', fullname: 'Ani Wijaya' },
    ]);

    await CoreSites.updateSiteInfo(id);
    const stored = await CoreDb.app().select('select * from core_sites');
    const answers = await CoreDb.site(id).select('select * from site_answers');
    expect(JSON.stringify([stored, answers, CoreSites.getCurrentSite()!.infos])).not.toContain(
      'secret-',
    );

    const nextStart = new CoreSitesProvider();
    await nextStart.initialize();
    expect(nextStart.getRequiredCurrentSite().getToken()).toBe('secret-token');
    expect(
      await nextStart
        .getRequiredCurrentSite()
        .checkAndFixPluginfileURL('http://school.example/pluginfile/1/course/a.png'),
    ).toBe(`${SCHOOL}/tokenpluginfile/secret-file-key/1/course/a.png`);
    expect(seen()).toHaveLength(1);
  });

  it('keeps accounts apart that have equal ids, also when an answer comes after a switch', async () => {
    let answerSchool = (_: Record<string, string>) => {};
    const schoolId = await CoreSites.newSite(SCHOOL, 'school-token');
    const school = CoreSites.getRequiredCurrentSite();
    sites.answers.core_user_get_preferences = (_, { url, token }) =>
      url === SCHOOL ? new Promise((resolve) => (answerSchool = resolve)) : { from: token! };

    const reading = school.read('core_user_get_preferences', {});
    await vi.waitFor(() => expect(sites.requests.at(-1)).toEqual(['core_user_get_preferences']));
    const collegeId = await CoreSites.newSite(COLLEGE, 'college-token');
    answerSchool({ from: 'school' });

    expect(collegeId).not.toBe(schoolId);
    expect(await reading).toEqual({ from: 'school' });
    const offline = { readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
    const college = await CoreSites.getSite();
    expect(await college.read('core_user_get_preferences', {}, offline)).toEqual({
      from: 'college-token',
    });
    sites.isOffline = true;
    expect(await school.read('core_user_get_preferences', {}, offline)).toEqual({ from: 'school' });
    const switched = ['pages closed', 'logout other', 'login current'];
    expect(seen()).toEqual(['login current', ...switched]);

    // Somebody is still writing.
    mayLeave = false;
    await expect(CoreSites.loadSite(schoolId)).rejects.toThrow(CoreCanceledError);
    expect(CoreSites.getCurrentSiteId()).toBe(collegeId);
    expect(seen()).toEqual([]);
  });

  it('gives every reader a copy, and asks for several things at once', async () => {
    await CoreSites.newSite(SCHOOL, 'token');
    const site = CoreSites.getRequiredCurrentSite();
    sites.answers.core_user_get_preferences = () => ({ a: '1' });
    const read = () => site.read('core_user_get_preferences', {});

    const [first, second] = await Promise.all([read(), read(), site.getConfig()]);
    first['a'] = 'changed';
    expect(second).toEqual({ a: '1' });
    expect(await read()).toEqual({ a: '1' });
    expect(sites.requests.slice(2)).toEqual([
      ['core_user_get_preferences', 'core_site_get_config'],
    ]);
  });

  it('tells a condition once until a call succeeds, and never takes it for a refusal', async () => {
    await CoreSites.newSite(SCHOOL, 'token');
    const site = CoreSites.getRequiredCurrentSite();
    const update = () => site.write('core_user_update_preferences', { preferences: [] });
    const fail = async (code: string) => {
      sites.answers.core_user_update_preferences = () => {
        throw new Refusal(code);
      };
      return update().catch((error: Error) => error.name);
    };
    seen();

    expect(await fail('nopermissions')).toBe('CoreWSError');
    expect(seen()).toEqual([]);
    expect(await fail('policynotagreed')).toBe('CoreSiteError');
    await fail('policynotagreed');
    expect(seen()).toEqual(['site_policy_not_agreed current']);
    sites.answers.core_user_update_preferences = () => ({ status: true });
    await update();
    await fail('policynotagreed');
    expect(seen()).toEqual(['site_policy_not_agreed current']);

    sites.isOffline = true;
    vi.spyOn(console, 'warn').mockReturnValue();
    expect(await update().catch((error: Error) => error.name)).toBe('CoreError');
  });

  it('has the person of an ended session sign in again, and goes on with the same site', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'old');
    const site = CoreSites.getRequiredCurrentSite();
    let refuse = () => {};
    sites.answers.core_user_get_preferences = (_, { token }) =>
      token === 'new'
        ? { a: '1' }
        : new Promise((_, reject) => (refuse = () => reject(new Refusal('sessionended'))));
    const read = (name: string) =>
      site.read('core_user_get_preferences', { names: [name] }).catch((error) => error.errorcode);
    const askOld = async (name: string) => {
      const reading = read(name);
      await vi.waitFor(() => expect(sites.requests.at(-1)).toEqual(['core_user_get_preferences']));
      sites.requests.push([]);
      return { reading, refuse };
    };

    const first = await askOld('first');
    const late = await askOld('late');
    seen();
    first.refuse();
    expect(await first.reading).toBe('sessionended');
    expect(seen()).toEqual(['session_expired current']);
    expect(site.isLoggedOut()).toBe(true);

    await CoreSites.updateSiteToken(SCHOOL, 'ani', 'new');
    expect(seen()).toEqual(['login current']);
    // What the old token was refused for says nothing about the new one.
    late.refuse();
    await late.reading;
    expect(seen()).toEqual([]);
    expect(site.isLoggedOut()).toBe(false);
    expect(await read('now')).toEqual({ a: '1' });
    expect(await CoreSites.getSites()).toMatchObject([{ id, loggedOut: false }]);
  });

  it.each([
    ['after they had signed out', true],
    ['while their former session went on', false],
  ])(
    'lets somebody in for good, though an older call is refused just then: %s',
    async (_, isLeft) => {
      const id = await CoreSites.newSite(SCHOOL, 'old');
      const site = CoreSites.getRequiredCurrentSite();
      if (isLeft) {
        await CoreSites.logout({ forceLogout: true });
      }
      sites.answers.core_user_get_preferences = () => {
        throw new Refusal('sessionended');
      };
      vi.spyOn(PrivateFiles, 'setOwners').mockImplementationOnce(async () => {
        await CoreUtils.ignoreErrors(site.read('core_user_get_preferences', {}));
      });

      await CoreSites.newSite(SCHOOL, 'new');
      expect(await CoreSites.getSites()).toMatchObject([{ id, loggedOut: false }]);
    },
  );

  it('makes a logged-out site current before it asks to sign in again', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    await CoreSites.logout({ forceLogout: true });
    expect(seen()).toEqual(['login current', 'logout other', 'left']);
    expect(await CoreConfig.get('current_site_id', '')).toBe('');

    const redirects: unknown[] = [];
    CoreEvents.on(CoreEvents.SESSION_EXPIRED, ({ redirectPath }) => redirects.push(redirectPath));
    expect(await CoreSites.loadSite(id, { redirectPath: 'course/3' })).toBe(false);
    expect(seen()).toEqual(['session_expired current']);
    expect(redirects).toEqual(['course/3']);

    await CoreSites.updateSiteToken(SCHOOL, 'ani', 'new');
    expect(await CoreSites.loadSite(id)).toBe(true);
  });

  it('leaves no token on the device after a forced logout, and no late answer brings one back', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token', 'private');
    const info = siteInfo(SCHOOL, { userprivateaccesskey: 'files' } as object);
    const late = Promise.withResolvers<typeof info>();
    sites.answers.core_site_get_info = () => late.promise;
    const updating = CoreSites.updateSiteInfo(id);
    await CoreSites.logout({ forceLogout: true });
    late.resolve(info);
    await updating;

    expect(await CoreSecureStorage.get(id, 'tokens')).toBeUndefined();
    await CoreSites.setSiteLoggedOut(id, false);
    expect(await CoreSites.loadSite(id)).toBe(false);

    await CoreSites.updateSiteToken(SCHOOL, 'ani', 'new');
    await CoreSites.updateSiteInfo(id);
    expect(await CoreSecureStorage.get(id, 'tokens')).toContain('"fileKey":"files"');
  });

  it('deletes the token that an earlier version has left at a logout, and keeps the next one', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    await CoreSites.logout({ forceLogout: true });
    await CoreSecureStorage.store(id, { tokens: '{"token":"left"}' });

    const nextStart = new CoreSitesProvider();
    await nextStart.dropLeftTokens();
    expect(await CoreSecureStorage.get(id, 'tokens')).toBeUndefined();
    await nextStart.newSite(SCHOOL, 'new');
    expect(await CoreSecureStorage.get(id, 'tokens')).toContain('new');
  });

  it('keeps an account signed in after a plain logout, unless the site wants it otherwise', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    await CoreSites.logout();
    expect(await CoreSites.loadSite(id)).toBe(true);

    CoreSites.getRequiredCurrentSite().setConfig({ tool_mobile_forcelogout: '1' });
    await CoreSites.logout();
    expect(await CoreSites.loadSite(id)).toBe(false);
  });

  it('closes the files of those who sign out, not of those whose session the site has ended', async () => {
    const owners = vi.spyOn(PrivateFiles, 'setOwners');
    const id = await CoreSites.newSite(SCHOOL, 'token');
    expect(owners).toHaveBeenLastCalledWith([id]);

    sites.answers.core_user_get_preferences = () => {
      throw new Refusal('sessionended');
    };
    await CoreUtils.ignoreErrors(
      CoreSites.getRequiredCurrentSite().read('core_user_get_preferences', {}),
    );
    await vi.waitFor(async () =>
      expect(await CoreSites.getSites()).toMatchObject([{ loggedOut: true }]),
    );
    await notePresentAccounts();
    expect(owners).toHaveBeenLastCalledWith([id]);

    // They leave without signing in again.
    await CoreSites.logout();
    expect(owners).toHaveBeenLastCalledWith([]);
    await CoreSites.updateSiteToken(SCHOOL, 'ani', 'new');
    expect(owners).toHaveBeenLastCalledWith([id]);
    await CoreSites.logout({ forceLogout: true });
    expect(owners).toHaveBeenLastCalledWith([]);
  });

  it('leaves an account that somebody has left in another tab, but no way back into it', async () => {
    // Here, nothing can be loaded anew.
    vi.spyOn(console, 'error').mockReturnValue();
    const { state } = TestBed.inject(CORE_DB_CONNECTION);
    await CoreSites.initialize();
    const isLeftIn = (databases: CoreDbState) => {
      const leaving = vi.spyOn(CoreSites.getRequiredCurrentSite(), 'forgetTokens').mockClear();
      state.next(databases);
      document.dispatchEvent(new Event('visibilitychange'));
      state.next('owned');
      return leaving.mock.calls.length > 0;
    };
    const id = await CoreSites.newSite(SCHOOL, 'token');
    expect(isLeftIn('left')).toBe(false);
    await CoreSites.logout({ forceLogout: true });
    await CoreSites.loadSite(id);
    expect(isLeftIn('left')).toBe(false);

    await CoreSites.newSite(SCHOOL, 'token');
    tellPresentAccounts([]);
    expect(isLeftIn('owned')).toBe(false);
    expect(isLeftIn('elsewhere')).toBe(true);

    // Should it not have heard of that, the databases tell.
    await CoreSites.newSite(SCHOOL, 'new');
    await new CoreSitesProvider().setSiteLoggedOut(id, true);
    CoreDb.takeOver();
    await vi.waitFor(() => expect(CoreSites.getRequiredCurrentSite().getToken()).toBe(''));
    expect(document.body.hidden).toBe(true);
    document.body.hidden = false;
  });

  it('goes on with the new token when somebody has signed in again in another tab', async () => {
    await CoreSites.initialize();
    await CoreSites.newSite(SCHOOL, 'old');
    const site = CoreSites.getRequiredCurrentSite();
    sites.answers.core_user_get_preferences = () => {
      throw new Refusal('sessionended');
    };
    await CoreUtils.ignoreErrors(site.read('core_user_get_preferences', {}));
    expect(site.isLoggedOut()).toBe(true);
    CoreDb.takeOver();
    await new CoreSitesProvider().updateSiteToken(SCHOOL, 'ani', 'new');
    expect(site.isLoggedOut()).toBe(true);
    seen();

    CoreDb.takeOver();
    await vi.waitFor(() => expect(seen()).toEqual(['login current']));
    expect(site.isLoggedOut()).toBe(false);
    expect(site.getToken()).toBe('new');
  });

  it('knows where the browser may be signed in, and whether its person has left', async () => {
    sites.answers.tool_mobile_create_login_key = ({}, { url }) => ({ loginurl: url, expires: 0 });
    const siteId = await CoreSites.newSite(SCHOOL, 'token', 'private');
    const open = () => CoreSites.getRequiredCurrentSite().getAutoLoginUrl(`${SCHOOL}/my`, false);
    const signOut = () => CoreSites.logout({ forceLogout: true });
    const find = () => findBrowserSession(`${SCHOOL}/`);
    expect(await find()).toBeUndefined();

    // A link in an e-mail signs in nobody knows whom: whoever leaves next may be the one.
    await noteBrowserSession(SCHOOL);
    expect(await find()).toEqual({ siteUrl: SCHOOL, isLeft: false });
    await signOut();
    expect(await find()).toEqual({ siteUrl: SCHOOL, siteId, isLeft: true });

    sites.answers.core_site_get_info = (_, { url }) => siteInfo(url, { userid: 6 });
    const other = await CoreSites.newSite(SCHOOL, 'token', 'private');
    await noteBrowserSession(SCHOOL);
    expect(await find()).toMatchObject({ siteId, isLeft: true });
    await open();
    expect(await find()).toMatchObject({ siteId: other, isLeft: false });

    await CoreSites.logout({ removeAccount: true });
    expect(await find()).toEqual({ siteUrl: SCHOOL, isLeft: true });
    await forgetBrowserSession(SCHOOL);
    expect(await getBrowserSessions()).toEqual([]);
  });

  it('takes accounts of an earlier version that are logged out for signed out', async () => {
    const [{ name, columns }] = SITES_SCHEMA.tables;
    const tables = [{ name, columns: columns.filter((column) => column.name !== 'signedOut') }];
    const db = await CoreDb.applySchemas(CoreDb.app(), [{ ...SITES_SCHEMA, version: 1, tables }]);
    const account = { info: '{}', config: '{}' };
    await db.insertRecords(name, [
      { ...account, id: 'a', siteUrl: SCHOOL, loggedOut: true },
      { ...account, id: 'b', siteUrl: SCHOOL, loggedOut: false },
      { ...account, id: 'c', siteUrl: COLLEGE, loggedOut: false },
    ]);

    const owners = vi.spyOn(PrivateFiles, 'setOwners');
    await notePresentAccounts();
    expect(owners).toHaveBeenLastCalledWith(['b', 'c']);
    expect(await findBrowserSession(SCHOOL)).toMatchObject({ isLeft: true });
    expect(await findBrowserSession(COLLEGE)).toMatchObject({ isLeft: false });
  });

  it('knows from the version before where somebody has left the browser signed in', async () => {
    const name = 'core_browser_sessions';
    const columns = [
      { name: 'siteUrl', type: 'TEXT', primaryKey: true },
      { name: 'isLeft', type: 'INTEGER' },
    ] as const;
    const tables = [SITES_SCHEMA.tables[0], { name, columns: [...columns] }];
    const db = await CoreDb.applySchemas(CoreDb.app(), [{ ...SITES_SCHEMA, version: 2, tables }]);
    await db.insertRecords(name, [
      { siteUrl: SCHOOL, isLeft: true },
      { siteUrl: COLLEGE, isLeft: false },
    ]);

    expect(await getBrowserSessions()).toEqual([
      { siteUrl: SCHOOL, isLeft: true },
      { siteUrl: COLLEGE, isLeft: false },
    ]);
    // A school puts that version back for a while.
    expect(await db.updateRecords(name, { isLeft: true }, { siteUrl: COLLEGE })).toBe(1);
    await db.insertRecord(name, { siteUrl: 'https://other.example', isLeft: true });
    CoreDb.state.next('elsewhere');
    CoreDb.state.next('owned');
    expect(await findBrowserSession(COLLEGE)).toMatchObject({ isLeft: true });
  });

  it('begins anew with an account that comes back, whatever another tab has written since it was removed', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    await CoreSites.logout({ removeAccount: true });
    CoreDb.addSite(id);
    await CoreStorage.forSite({ id }).set('text', 'Crabs');
    localStorage.setItem(`offline_send ${id} mod_forum_reply 1`, '{}');

    expect(await CoreSites.newSite(SCHOOL, 'token')).toBe(id);
    expect(await CoreStorage.forSite({ id }).get('text', '')).toBe('');
    expect(Object.keys(localStorage).join()).not.toContain(id);
  });

  it('deletes all that belongs to a site, and no late answer brings it back', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    const site = CoreSites.getRequiredCurrentSite();
    let answer = (_: Record<string, string>) => {};
    sites.answers.core_user_get_preferences = () => new Promise((resolve) => (answer = resolve));
    const reading = site.read('core_user_get_preferences', {});
    await vi.waitFor(() => expect(sites.requests.at(-1)).toEqual(['core_user_get_preferences']));
    await CorePushNotifications.updateAddonCounter('messages', 3, id);
    const reminder = { id: 1, component: 'calendar', siteId: id, at: Date.now() + 60_000 };
    await CoreLocalNotifications.schedule({ ...reminder, title: 'Exam', text: 'Tomorrow' });
    // As a page does that ends while it stores a text.
    localStorage.setItem(`offline_send ${id} mod_forum_reply 1`, '{}');

    await CoreSites.logout({ removeAccount: true });
    const logged = vi.spyOn(console, 'error').mockReturnValue();
    answer({ late: '1' });
    await reading;
    await CorePushNotifications.updateAddonCounter('messages', 4, id);
    await CoreLocalNotifications.schedule({ ...reminder, title: 'Test', text: 'On Friday' });

    expect(logged).toHaveBeenCalledOnce();
    expect(await CoreSites.getSitesIds()).toEqual([]);
    expect(await CoreSecureStorage.get(id, 'tokens')).toBeUndefined();
    expect(Object.keys(localStorage).join()).not.toContain(id);
    await expect(CoreSites.getSite(id)).rejects.toThrow();
    await expect(CoreDb.site(id).countRecords('site_answers')).rejects.toThrow();
    const app = CoreDb.app();
    const names = await app.select<{ name: string }>(
      "select name from sqlite_schema where type = 'table'",
    );
    expect(names.length).toBeGreaterThan(3);
    for (const { name } of names) {
      expect(JSON.stringify(await app.getRecords(name))).not.toContain(id);
    }
  });

  it('tells when the information of a site has changed', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    seen();
    await CoreSites.updateSiteInfo(id);
    expect(seen()).toEqual([]);

    sites.answers.core_site_get_info = (_, { url }) => siteInfo(url, { sitename: 'New name' });
    await CoreSites.updateSiteInfoByUrl(SCHOOL, 'ani');
    expect(seen()).toEqual(['site_updated current']);
    expect(await CoreSites.getSites([id])).toMatchObject([{ siteName: 'New name' }]);
  });

  describe('with sites that have moved', () => {
    /** Where each address leads. At the others, nobody answers. */
    let places: Record<string, string>;

    beforeEach(() => {
      vi.spyOn(console, 'warn').mockReturnValue();
      const answer = globalThis.fetch;
      vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
        const [, url, path] = /^(.*)(\/webservice\/.*)$/.exec(address)!;
        const place = places[url];
        if (!place || (place !== url && request.redirect === 'error')) {
          throw new TypeError('Failed to fetch');
        }
        const response = path.endsWith('/token')
          ? Response.json({ answer: { token: 'new' } })
          : await answer(place + path, request);

        return Object.defineProperties(response, {
          redirected: { value: place !== url },
          url: { value: place + path },
        });
      });
      sites.answers.tool_mobile_get_public_config = (_, { url }) => ({
        wwwroot: url.replace('www.', ''),
        sitename: 'School',
        typeoflogin: 1,
      });
    });

    it('keeps the account of somebody who is signed in', async () => {
      places = { 'http://school.example': 'http://school.example' };
      const id = await CoreSites.newSite('http://school.example', 'token');
      places = { [SCHOOL]: SCHOOL };
      await CoreSites.updateSiteInfo(id);

      expect(CoreSites.getRequiredCurrentSite().getURL()).toBe(SCHOOL);
      expect(await CoreSites.getSites()).toMatchObject([{ id, siteUrl: SCHOOL }]);
      expect(await CoreSites.newSite(SCHOOL, 'token')).toBe(id);
    });

    it('lets people back into the very account from which they have signed out', async () => {
      places = { [SCHOOL]: SCHOOL, [COLLEGE]: COLLEGE };
      const id = await CoreSites.newSite(SCHOOL, 'token');
      // Meanwhile, they have gone on at the new address.
      const added = await CoreSites.newSite(COLLEGE, 'token');
      await CoreSites.logout({ forceLogout: true });
      await CoreSites.setSiteLoggedOut(id, true);

      places[SCHOOL] = COLLEGE;
      const login = await CoreSites.getUserToken(SCHOOL, 'ani', 'secret');
      expect(login.siteUrl).toBe(COLLEGE);
      expect(await CoreSites.addSite(await CoreSites.identify(login), id)).toBe(id);
      expect(CoreSites.getRequiredCurrentSite()).toMatchObject({ id, siteUrl: COLLEGE });
      expect(await CoreSites.getSites([id])).toMatchObject([
        { siteUrl: COLLEGE, loggedOut: false },
      ]);
      expect(await CoreSites.getSites([added])).toMatchObject([{ loggedOut: true }]);
    });

    it('finds that account for whoever comes straight to the new address, or with a kept token', async () => {
      places = { [SCHOOL]: SCHOOL, [COLLEGE]: COLLEGE };
      const id = await CoreSites.newSite(SCHOOL, 'token');
      await CoreSites.logout({ forceLogout: true });
      // The same name and number at another site is somebody else.
      expect(await CoreSites.newSite(COLLEGE, 'token')).not.toBe(id);
      await CoreSites.logout({ removeAccount: true });

      places[SCHOOL] = COLLEGE;
      expect(await CoreSites.identify({ siteUrl: SCHOOL, token: 'kept' })).toMatchObject({
        siteUrl: COLLEGE,
      });
      expect(await CoreSites.newSite(COLLEGE, 'token')).toBe(id);
      expect(await CoreSites.getSites()).toMatchObject([{ id, siteUrl: COLLEGE }]);
    });

    it('lets nobody wait for a former address that keeps silent', async () => {
      places = { [SCHOOL]: SCHOOL, [COLLEGE]: COLLEGE };
      const id = await CoreSites.newSite(SCHOOL, 'token');
      await CoreSites.logout({ forceLogout: true });
      const answer = globalThis.fetch;
      vi.stubGlobal('fetch', (address: string, request: RequestInit) =>
        address.startsWith(SCHOOL) ? new Promise(() => {}) : answer(address, request),
      );

      expect(await CoreSites.newSite(COLLEGE, 'token')).not.toBe(id);
    });

    it('takes nobody else for them, there or at the old address', async () => {
      places = { [SCHOOL]: SCHOOL, [COLLEGE]: COLLEGE };
      const id = await CoreSites.newSite(SCHOOL, 'token');
      const addAs = async (siteUrl: string, username: string) => {
        sites.answers.core_site_get_info = (_, { url }) => siteInfo(url, { username });
        return CoreSites.addSite(await CoreSites.identify({ siteUrl, token: 'new' }), id);
      };
      expect(await addAs(COLLEGE, 'budi')).not.toBe(id);
      await CoreSites.deleteSite(CoreSites.getCurrentSiteId());

      expect(await addAs(COLLEGE, 'ani')).toBe(id);
      expect(await addAs(SCHOOL, 'budi')).not.toBe(id);
      expect(await CoreSites.getSitesIds()).toHaveLength(2);
    });

    it.each([
      ['where it leads', SCHOOL, { [SCHOOL]: COLLEGE, [COLLEGE]: COLLEGE }, COLLEGE],
      [
        'no less safe address',
        SCHOOL,
        { [SCHOOL]: 'http://a.example', 'http://a.example': 'http://a.example' },
        undefined,
      ],
      [
        'no second name of a site that is hard to reach',
        SCHOOL,
        { 'https://www.school.example': 'https://www.school.example' },
        undefined,
      ],
    ])('follows a site: %s', async (_, from, to, expected) => {
      places = to;
      expect((await CoreSites.findMovedSite(from))?.siteUrl).toBe(expected);
    });
  });

  it('finds the sites that an address lies in', async () => {
    const school = await CoreSites.newSite(SCHOOL, 'token');
    sites.answers.core_site_get_info = (_, { url }) =>
      siteInfo(url, { userid: 6, username: 'budi' });
    const budi = await CoreSites.newSite(SCHOOL, 'token');
    const college = await CoreSites.newSite(COLLEGE, 'token');
    const find = (url: string, username?: string) =>
      CoreSites.getSiteIdsFromUrl(url, true, username);

    expect((await find(`${SCHOOL}/course/view.php?id=3`)).sort()).toEqual([school, budi].sort());
    expect(await find(`${SCHOOL}/my/`, 'budi')).toEqual([budi]);
    expect(await find('college.example/learn')).toEqual([college]);
    expect(await find('https://college.example/learning')).toEqual([]);
    expect(await find('https://school.example@evil.example/')).toEqual([]);
    expect((await CoreSites.isStoredRootURL(`${COLLEGE}/`)).site?.id).toBe(college);
    expect(await CoreSites.isStoredRootURL(`${COLLEGE}/my`)).toEqual({ siteIds: [college] });
  });

  it('offers links to the app, then opens them in the browser; never unsafe ones', async () => {
    await CoreSites.newSite(SCHOOL, 'token');
    links.handleLink.mockResolvedValue(true);
    const openInBrowser = vi.spyOn(CoreUtils, 'openInBrowser').mockResolvedValue();
    await CoreSites.visitLink(`${SCHOOL}/my`);
    await expect(CoreSites.visitLink('javascript://x/%0Aalert(1)')).rejects.toThrow();
    expect(links.handleLink).toHaveBeenCalledOnce();
    expect(openInBrowser).not.toHaveBeenCalled();

    links.handleLink.mockResolvedValue(false);
    await CoreSites.visitLink(`${SCHOOL}/my`);
    expect(openInBrowser).toHaveBeenCalledWith(`${SCHOOL}/my`);
  });

  it.each([
    [undefined, true],
    ['4.5.0', true],
    ['4.10', false],
  ])('accepts the app where version %s is wanted: %s', async (minimum, expected) => {
    CoreConstants.CONFIG.versionname = '4.5.0';
    const notice = vi.spyOn(CoreDomUtils, 'showDownloadAppNoticeModal').mockResolvedValue();
    const config = {
      wwwroot: '',
      sitename: '',
      typeoflogin: 1,
      tool_mobile_minimumversion: minimum,
    };
    const failure = await CoreSites.checkApplication(config).catch((error) => error);

    expect(failure).toEqual(expected ? undefined : expect.any(CoreSilentError));
    expect(notice).toHaveBeenCalledTimes(expected ? 0 : 1);
  });

  it('moves tokens of early versions out of the list of sites', async () => {
    const id = await CoreSites.newSite(SCHOOL, 'token');
    const db = CoreDb.app();
    await db.execute('alter table core_sites add column token text');
    await db.execute('alter table core_sites add column privateToken text');
    await db.execute("update core_sites set token = 'early', privateToken = 'private'");
    await CoreSites.moveTokensToSecureStorage();

    expect(await db.select('select token, privateToken from core_sites')).toEqual([
      { token: null, privateToken: null },
    ]);
    expect((await new CoreSitesProvider().getSite(id)).getTokens()).toEqual({
      token: 'early',
      privateToken: 'private',
    });
  });
});
