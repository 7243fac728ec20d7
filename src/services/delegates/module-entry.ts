import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { type CoreSiteNeeds, meetsNeeds } from './site-needs';

/** An entry of the panel with all about an activity. `title` is the key of a text. */
export interface CoreModuleEntry extends CoreSiteNeeds {
  icon: string;
  title: string;
  open(module: { id: number; courseId: number }): unknown;
}

const entries: CoreModuleEntry[] = [];

/**
 * Leads from every activity to what a feature has about it.
 *
 *     provideModuleEntry({
 *       icon: 'far-newspaper',
 *       title: 'addon.blog.blog',
 *       needs: 'core_blog_get_entries',
 *       open: ({ id }) => CoreNavigator.navigateToSitePath('blog', { params: { cmId: id } }),
 *     })
 */
export const provideModuleEntry = (entry: CoreModuleEntry): EnvironmentProviders =>
  provideAppInitializer(() => void entries.push(entry));

/** Those that the current site has. */
export async function getModuleEntries(): Promise<CoreModuleEntry[]> {
  const areThere = await Promise.all(entries.map((entry) => meetsNeeds(entry)));

  return entries.filter((_, index) => areThere[index]);
}
