import { createHash, randomBytes } from 'node:crypto';
import type { DemoSite } from './site.ts';

/** Something that proves who somebody is, until it expires. Only its hash is kept. */
export interface Secret {
  kind: SecretKind;
  userid: number;
  expires?: number;
  /** The page to go to afterwards. */
  redirect?: string;
  /** What the app has begun the sign-on with that this is for. */
  passport?: string;
}

/** "token" opens functions, "private" asks for "login" keys, a "code" is scanned, a "launch" key answers a sign-on in the browser, and "browser" is the cookie of the site's own pages. */
export type SecretKind =
  'token' | 'private' | 'login' | 'browser' | 'confirm' | 'reset' | 'code' | 'launch';

const hash = (text: string) => createHash('sha256').update(text).digest('hex');

export function issueSecret(site: DemoSite, secret: Secret): string {
  const text = randomBytes(24).toString('hex');
  site.state.secrets[hash(text)] = secret;
  return text;
}

export function findSecret(
  site: DemoSite,
  kind: SecretKind,
  text: string | undefined,
): Secret | undefined {
  const secret = text ? site.state.secrets[hash(text)] : undefined;
  return secret?.kind === kind && (secret.expires ?? Infinity) > site.now ? secret : undefined;
}

/** Finds a secret that works once. */
export function useSecret(
  site: DemoSite,
  kind: SecretKind,
  text: string | undefined,
): Secret | undefined {
  const secret = findSecret(site, kind, text);
  if (secret) {
    delete site.state.secrets[hash(text!)];
  }
  return secret;
}

/** Ends everything that somebody, or everybody, is signed in with. */
export function endSessions(site: DemoSite, userid?: number): void {
  for (const [key, secret] of Object.entries(site.state.secrets)) {
    if (secret.kind !== 'confirm' && (userid === undefined || secret.userid === userid)) {
      delete site.state.secrets[key];
    }
  }
}
