import type {
  SiteAnswerOf,
  SiteFunctionName,
  SiteParams,
} from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';

/** Pages count from 0 on, or begin after so many items. */
type PageParams = { page: number; perpage: number } | { limitfrom: number; limitnum: number };

/** The functions that answer a page of a list. */
type Paged = {
  [Name in SiteFunctionName]: SiteParams<Name> extends PageParams ? Name : never;
}[SiteFunctionName];

/**
 * The same as `site.updateAnswers` for lists that come in pages. `update` gets each list as one answer with all the items that
 * are on this device, and answers what is different now. Whatever comes or goes moves the others from page to page, as it does
 * on the site.
 */
export async function updatePages<Name extends Paged>(
  site: CoreSite,
  wsFunction: Name,
  of: Partial<SiteParams<Name>>,
  /** Under which an answer has its items. */
  key: keyof SiteAnswerOf<Name>,
  update: (list: SiteAnswerOf<Name>, params: SiteParams<Name>) => Partial<SiteAnswerOf<Name>>,
): Promise<void> {
  type Page = SiteAnswerOf<Name> & object;
  type Params = SiteParams<Name> & PageParams;
  const updateEach = (change: (page: Page, params: Params) => Page) =>
    site.updateAnswers(wsFunction, of, change as never);
  const itemsOf = (page: Partial<Page>) => page[key] as unknown[];

  const lists = new Map<string, { params: Params; pages: Page[] }>();
  await updateEach((page, params) => {
    const id = JSON.stringify(atPage(params, 0));
    const list = lists.get(id) ?? { params, pages: [] };
    list.pages[indexOf(params)] = page;
    lists.set(id, list);

    return page;
  });

  const updated = new Map<string, Page>();
  const nameOf = (page: Page, params: Params) => JSON.stringify([params, page]);
  for (const { params, pages } of lists.values()) {
    const whole = { ...pages[0], [key]: pages.flatMap(itemsOf) };
    const changes = update(whole, params) as Partial<Page>;
    if (itemsOf(changes) === itemsOf(whole)) {
      continue;
    }
    const items = [...itemsOf(changes)];
    pages.forEach((page, index) => {
      // The last one also has what is too much for the others.
      const count = index < pages.length - 1 ? sizeOf(params) : Infinity;
      const own = { ...page, ...changes, [key]: items.splice(0, count) };
      updated.set(nameOf(page, atPage(params, index)), own);
    });
  }
  await updateEach((page, params) => {
    const known = updated.get(nameOf(page, params));

    // One that has come in meanwhile is only a piece of its list.
    return known ?? (indexOf(params) ? page : { ...page, ...update(page, params) });
  });
}

const sizeOf = (params: PageParams) => ('page' in params ? params.perpage : params.limitnum);

const indexOf = (params: PageParams) =>
  'page' in params ? params.page : Math.round(params.limitfrom / params.limitnum);

const atPage = <Params extends PageParams>(params: Params, index: number): Params => ({
  ...params,
  ...('page' in params ? { page: index } : { limitfrom: index * params.limitnum }),
});
