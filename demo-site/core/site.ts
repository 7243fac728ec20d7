import { randomBytes } from 'node:crypto';
import type { Feature, OpenCall } from '../feature.ts';
import { ago, hour } from './school-time.ts';
import { seedPeople } from './seed-people.ts';
import { Faults } from './faults.ts';
import type { Person } from './people.ts';
import type { Secret } from './secrets.ts';
import { mergeSettings, type SiteSettings } from './settings.ts';
import { say, type Language } from './text.ts';
import type { Write } from './writes.ts';

/** Everything that a site remembers: plain data, so that it can be kept over restarts. */
export interface SiteState {
  settings: SiteSettings;
  /** Seconds between the site's clock and the real one. */
  clockOffset: number;
  people: Person[];
  secrets: Record<string, Secret>;
  /** Makes the file keys of people. */
  fileSecret: string;
  drafts: DraftFile[];
  lastDraftArea?: number;
  /** By person and key. */
  writes?: Record<string, Write>;
  data: Record<string, unknown>;
}

export interface DraftFile {
  itemid: number;
  userid: number;
  filename: string;
  content: Uint8Array;
  modified: number;
}

/** An e-mail that a real site would send. */
export interface Mail {
  to: string;
  subject: string;
  link: string;
}

export interface ReceivedCall {
  /** The site's time, in seconds. */
  time: number;
  username?: string;
  function: string;
  params: Record<string, unknown>;
}

/** One copy of the demo site, with an address, people and memory of its own. */
export class DemoSite {
  readonly url: string;
  readonly faults = new Faults();
  received: ReceivedCall[] = [];
  mails: Mail[] = [];
  onMail?: (mail: Mail) => void;
  state: SiteState;
  /** Until then, what features put in happened long ago: nobody is told of it. */
  isSeeded = false;
  private readonly allFeatures: Feature[];
  private readonly startSettings: SiteSettings;

  constructor(url: string, features: Feature[], settings: SiteSettings, state?: SiteState) {
    this.url = url;
    this.allFeatures = features;
    this.startSettings = settings;
    this.state = state ?? this.freshState();
    this.seedFeatures();
  }

  get settings(): SiteSettings {
    return this.state.settings;
  }

  /** The features that this site has. */
  get features(): Feature[] {
    return this.allFeatures.filter((feature) => feature.isOn?.(this) ?? true);
  }

  /** The site's time, in seconds. */
  get now(): number {
    return Math.floor(Date.now() / 1000) + this.state.clockOffset;
  }

  /** The time of what somebody does: now, or a while ago for what the site begins with. */
  get timeOfAction(): number {
    return this.isSeeded ? this.now : ago(this.now, hour);
  }

  /** Forgets everything that has happened. */
  reset(): void {
    this.faults.clear();
    this.received = [];
    this.mails = [];
    this.state = this.freshState();
    this.seedFeatures();
  }

  configure(change: Partial<SiteSettings>): void {
    this.state.settings = mergeSettings(this.settings, change);
    this.seedFeatures();
  }

  /** What a feature keeps here. It is seeded when first needed, so features may build on each other. */
  dataOf<Data>(feature: Pick<Feature<Data>, 'name' | 'seed'>): Data {
    if (!(feature.name in this.state.data)) {
      this.state.data[feature.name] = feature.seed(this);
    }
    return this.state.data[feature.name] as Data;
  }

  person(id: number): Person | undefined {
    return this.state.people.find((person) => person.id === id);
  }

  personNamed(username: string): Person | undefined {
    return this.state.people.find((person) => person.username === username);
  }

  sendMail(mail: Mail): void {
    this.mails.push(mail);
    this.onMail?.(mail);
  }

  call(feature: Feature, language: Language): OpenCall {
    return {
      site: this,
      data: this.dataOf(feature),
      now: this.now,
      language,
      say: (text) => say(text, language),
    };
  }

  private freshState(): SiteState {
    return {
      settings: structuredClone(this.startSettings),
      clockOffset: 0,
      people: seedPeople(Math.floor(Date.now() / 1000)),
      secrets: {},
      fileSecret: randomBytes(32).toString('hex'),
      drafts: [],
      data: {},
    };
  }

  private seedFeatures(): void {
    this.isSeeded = false;
    for (const feature of this.features) {
      this.dataOf(feature);
    }
    this.isSeeded = true;
  }
}
