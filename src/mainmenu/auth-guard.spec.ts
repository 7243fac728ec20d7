/*
 * Tests the guards of the login screens and of the main menu against the same accounts. A test
 * typically leaves the account with a redirect, asks a guard, and compares its answer. The
 * navigator's redirectTo is replaced by one that returns its path and parameters as an array, so
 * an answer is either true or such a pair. Its getRedirect gives the same page each time.
 */
import { TestBed } from '@angular/core/testing';

import { hasSitesGuard, redirectGuard } from '@/login/login-guards';
import { CoreConstants } from '@/services/constants';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigatorService } from '@/services/navigation/navigator';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { authGuard, signedInGuard } from './auth-guard';

const SITE = 'https://school.test';

/** The page that is being opened. */
const wanted = { redirectPath: '/main/home/course/7' };

describe('The way into the app', () => {
  let accounts: TestAccounts;
  let siteId: string;

  beforeEach(async () => {
    accounts = new TestAccounts();
    const redirectTo = (path: string, params?: object) => [path, params];
    // This has to come before services are injected, because TestBed refuses to override a
    // provider after that.
    TestBed.overrideProvider(CoreNavigatorService, {
      useValue: { ...accounts.navigator, redirectTo, getRedirect: () => wanted },
    });
    siteId = await accounts.signIn(SITE);
  });

  /** Leaves the account, and opens the login screens with a redirect. */
  async function openLogin(redirectSiteId: string, redirect: CoreRedirectData): Promise<unknown> {
    await CoreSites.logoutForRedirect(redirectSiteId, redirect);
    const answer = await redirectGuard();
    // It counts once.
    expect(await redirectGuard()).toBe(true);

    return answer;
  }

  it('leads to the main menu of the account that a redirect names', async () => {
    const urlToOpen = `${SITE}/page`;
    expect(await openLogin(siteId, { redirectPath: 'main', urlToOpen })).toEqual([
      '/main',
      { urlToOpen },
    ]);
    // The account was left in openLogin, so the guard itself has made it the current one again.
    expect(CoreSites.getCurrentSiteId()).toBe(siteId);
    expect(signedInGuard()).toBe(true);
    expect(await authGuard()).toBe(true);
  });

  it('leads to the login screens, with what they are to do', async () => {
    const params = { openAddSite: true };
    const redirect = { redirectPath: '/login/sites', redirectOptions: { params } };
    // This redirect names no account. Nobody is signed in afterwards, and the main menu's guard
    // therefore sends people to the login screens along with the page they wanted.
    expect(await openLogin(CoreConstants.NO_SITE_ID, redirect)).toEqual(['/login/sites', params]);
    expect(signedInGuard()).toEqual(['/login', wanted]);
  });

  it('opens the login screens when the account is no longer there', async () => {
    expect(await openLogin('gone', { redirectPath: '/course/5' })).toBe(true);
  });

  it('has people sign in again first, and go on then', async () => {
    const redirect = { redirectPath: '/course/5' };
    // The account stays the current one, but its session counts as ended.
    await CoreSites.setSiteLoggedOut(siteId, true);
    CoreApp.storeMemoryRedirect(siteId, redirect);
    expect(await authGuard()).toEqual(['/login/reconnect', { siteId, ...redirect }]);

    // A redirect that was kept for another account must not be followed here. It is used up all
    // the same, and the page being opened takes its place.
    CoreApp.storeMemoryRedirect('other', redirect);
    expect(await authGuard()).toEqual(['/login/reconnect', { siteId, ...wanted }]);
    expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();

    // The ended session also counts on the way through the login screens: the course has to wait
    // until people have signed in again.
    expect(await openLogin(siteId, redirect)).toEqual([
      '/login/reconnect',
      { siteId, ...redirect },
    ]);
  });

  it('asks for a site where none is stored', async () => {
    expect(await hasSitesGuard()).toBe(true);
    await CoreSites.deleteSite(siteId);
    expect(await hasSitesGuard()).toEqual(['/login/site', { showKeyboard: undefined }]);
  });
});
