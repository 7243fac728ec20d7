/** Something that can be done with a link. */
export interface CoreContentLinksActionData {
  /** The key of what a button says; "View" when absent. */
  message?: string;
  icon?: string;
  /** The sites on which it can be done; all that the handler was asked for when absent. */
  sites?: string[];
  /** Does it on one of the sites; without an id, on the current one. */
  action(siteId?: string): Promise<unknown> | void;
}

export type CoreContentLinksAction = Required<CoreContentLinksActionData>;

export interface CoreContentLinksHandler {
  name: string;
  /** The addresses that it takes. */
  pattern: RegExp;
  /** Sites that disable this feature, such as "CoreCourseModuleDelegate_AddonModForum", don't offer the links. */
  featureName?: string;
  /** Whether all accounts on the site can follow the link, also when it names the user of one. */
  checkAllUsers?: boolean;
  /** Whether it takes the link on this site. `params` are those of the address, with its fragment as `urlHash`. */
  isEnabled(
    siteId: string,
    url: string,
    params: Record<string, string>,
    courseId?: number,
  ): Promise<boolean>;
  /** `data` comes from whoever asks: a notification tells more about its link. */
  getActions(
    siteIds: string[],
    url: string,
    params: Record<string, string>,
    courseId?: number,
    data?: unknown,
  ): CoreContentLinksActionData[] | Promise<CoreContentLinksActionData[]>;
}

/** What most link handlers have in common. Subclasses give a name, a pattern and their actions. */
export abstract class CoreContentLinksHandlerBase implements CoreContentLinksHandler {
  abstract name: string;
  abstract pattern: RegExp;
  featureName = '';
  checkAllUsers = false;

  async isEnabled(
    _siteId: string,
    _url: string,
    _params: Record<string, string>,
    _courseId?: number,
  ): Promise<boolean> {
    return true;
  }

  abstract getActions(
    siteIds: string[],
    url: string,
    params: Record<string, string>,
    courseId?: number,
    data?: unknown,
  ): CoreContentLinksActionData[] | Promise<CoreContentLinksActionData[]>;
}

/** An id in a link: a positive whole number, else nothing. Anything else could lead to another page. */
export function idFrom(params: Record<string, string>, name: string): number | undefined {
  const text = params[name] ?? '';
  const id = Number(text);

  return /^[1-9]\d*$/.test(text) && Number.isSafeInteger(id) ? id : undefined;
}
