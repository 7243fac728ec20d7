import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitePluginsInitResult } from '../handler';
import type { CoreSitePluginsArgs, CoreSitePluginsPreSets } from '../siteplugins';
import { contentPath } from './content-path';

/** What the page of a plug-in's content is opened with. */
export interface CoreSitePluginsPageParams {
  title?: string;
  args: CoreSitePluginsArgs;
  initResult?: CoreSitePluginsInitResult;
  jsData?: Record<string, unknown>;
  preSets?: CoreSitePluginsPreSets;
  ptrEnabled?: boolean;
}

/** Opens what a method renders on a page of its own, in the tab where somebody is. */
export function openContentPage(
  component: string,
  method: string,
  params: CoreSitePluginsPageParams,
): void {
  void CoreNavigator.navigateToSitePath(contentPath(component, method, params.args), {
    params: { ...params },
  });
}
