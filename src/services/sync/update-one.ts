import type { SiteAnswerOf, SiteFunctionName } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';

/** The functions that tell of one thing with an id of its own, such as an activity. */
type TellingOfOne = {
  [Name in SiteFunctionName]: SiteAnswerOf<Name> extends { id: number } ? Name : never;
}[SiteFunctionName];

/** Brings up to date what the site has told of one thing, by its id. */
export const updateOne = <Name extends TellingOfOne>(
  site: CoreSite,
  wsFunction: Name,
  id: number | string,
  update: (answer: SiteAnswerOf<Name>) => SiteAnswerOf<Name>,
): Promise<void> =>
  site.updateAnswers(
    wsFunction,
    {},
    (answer) => ((answer as { id: number }).id === Number(id) ? update(answer) : answer),
    `"id":${id}`,
  );
