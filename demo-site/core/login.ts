import type { SiteTokens } from '../../src/services/sites/protocol.contract.ts';
import type { SiteRequest } from './http.ts';
import { isPassword, type Person } from './people.ts';
import { refuse } from './refusal.ts';
import { findSecret, issueSecret, useSecret } from './secrets.ts';
import type { DemoSite } from './site.ts';

export function bearerToken(request: SiteRequest): string | undefined {
  return request.incoming.headers.authorization?.match(/^Bearer (\S+)$/)?.[1];
}

/** Whoever holds this token, when it's still good. */
export function signedInPerson(site: DemoSite, token: string | undefined): Person | undefined {
  const session = findSecret(site, 'token', token);
  const person = session && site.person(session.userid);
  return person?.status === 'active' ? person : undefined;
}

export const SESSION_COOKIE = 'tavreksession';

/** Who is signed in with this browser. */
export function personInBrowser(site: DemoSite, request: SiteRequest): Person | undefined {
  return site.person(findSecret(site, 'browser', sessionCookie(request))?.userid ?? 0);
}

/** Whoever has kept the cookie can't use it any more. */
export function endBrowserSession(site: DemoSite, request: SiteRequest): void {
  useSecret(site, 'browser', sessionCookie(request));
}

function sessionCookie({ incoming }: SiteRequest): string | undefined {
  return incoming.headers.cookie?.match(`(?:^|; )${SESSION_COOKIE}=(\\w+)`)?.[1];
}

/** Checks a name and a password, and that this person may come in. */
export function checkLogin(site: DemoSite, username: string, password: string): Person {
  const person = site.personNamed(username.trim().toLowerCase());
  if (!person || person.status === 'deleted' || !isPassword(password, person.password)) {
    refuse('invalidlogin');
  }
  if (person.status === 'unconfirmed') {
    refuse('usernotconfirmed');
  }
  if (person.status === 'suspended') {
    refuse('usersuspended');
  }
  return person;
}

export function issueTokens(site: DemoSite, person: Person): Required<SiteTokens> {
  return {
    token: issueSecret(site, { kind: 'token', userid: person.id }),
    privatetoken: issueSecret(site, { kind: 'private', userid: person.id }),
  };
}

export function requireSession(site: DemoSite, token: string | undefined): Person {
  return signedInPerson(site, token) ?? refuse('sessionended');
}
