import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import type { SITE_CONDITIONS } from '../../src/services/sites/protocol.contract.ts';
import type { Portrait } from './portraits.ts';

/** Somebody with an account on a site. */
export interface Person {
  id: number;
  username: string;
  /** As `hashPassword` gives it. */
  password: string;
  firstname: string;
  lastname: string;
  email: string;
  status: 'active' | 'unconfirmed' | 'suspended' | 'deleted';
  /** What this person has to do before the site goes on with them. */
  condition?: Exclude<(typeof SITE_CONDITIONS)[number], 'sessionended'>;
  admin?: boolean;
  city?: string;
  country?: string;
  description?: { en: string; id: string };
  interests?: string;
  /** Their web page, as they type it. */
  url?: string;
  phone1?: string;
  /** What this person has answered to the school's own questions, by their short names. */
  answers?: Record<string, string>;
  /** A drawn portrait, or a picture that was sent. Initials show without one. */
  picture?: Portrait | { content: Uint8Array; filename: string; modified: number };
  preferences: Record<string, string>;
  firstaccess: number;
  lastaccess: number;
}

export function fullName(person: Person): string {
  return `${person.firstname} ${person.lastname}`;
}

// Cheaper than on a real site, so that tests stay quick.
const cost = { N: 1024 };

export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString('hex');
  return `${salt}:${scryptSync(password, salt, 32, cost).toString('hex')}`;
}

export function isPassword(password: string, hash: string): boolean {
  const [salt, expected] = hash.split(':');
  return timingSafeEqual(scryptSync(password, salt, 32, cost), Buffer.from(expected, 'hex'));
}
