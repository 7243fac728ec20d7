import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '../src/services/sites/protocol.contract.ts';
import type { FileAnswer, FileRequest } from './core/files.ts';
import type { Page, Visit } from './core/pages.ts';
import type { Person } from './core/people.ts';
import type { DemoSite } from './core/site.ts';
import type { Language, Text } from './core/text.ts';

/** What a function gets beside its parameters. */
export interface OpenCall<Data = unknown> {
  site: DemoSite;
  /** What this feature keeps on this site: change it in place. */
  data: Data;
  /** The site's time, in seconds. */
  now: number;
  language: Language;
  /** Picks the caller's language. */
  say(text: Text): string;
}

export interface Call<Data = unknown> extends OpenCall<Data> {
  user: Person;
}

type Functions<Context> = {
  [Name in SiteFunctionName]?: (
    params: SiteParams<Name>,
    call: Context,
  ) => SiteAnswerOf<Name> | Promise<SiteAnswerOf<Name>>;
};

/** Everything that the demo site knows about one feature. */
export interface Feature<Data = unknown> {
  name: string;
  /** What the feature keeps when a site starts: plain data, with times from `site.now` by `core/school-time.ts`. */
  seed(site: DemoSite): Data;
  /** Whether a site has the feature at all; every site when absent. */
  isOn?(site: DemoSite): boolean;
  /** The functions for people who are signed in. They check what this person may do. */
  functions?: Functions<Call<Data>>;
  /** The functions that need no login. */
  openFunctions?: Functions<OpenCall<Data>>;
  /** The release that brought a function, where older sites lack it. */
  since?: { [Name in SiteFunctionName]?: string };
  /** Functions that answer also while somebody has to change a password or agree to rules. */
  unconditional?: SiteFunctionName[];
  /** Who may open which files, by the component in their address. */
  files?: { [component: string]: (file: FileRequest, call: OpenCall<Data>) => FileAnswer };
  /** Pages for browsers, by their path in the site. */
  pages?: { [path: string]: (visit: Visit<Data>) => Page | Promise<Page> };
}

/** Declares a feature. `of(site)` gives its data to other features. */
export function feature<Data>(definition: Feature<Data>) {
  return { ...definition, of: (site: DemoSite) => site.dataOf(definition) };
}
