/*
 * Builds the plug-in for an activity from its component, one module and its methods, so that
 * callers supply just what goes wrong.
 */
import type { Text } from '../core/text.ts';
import { addModule } from '../courses/data.ts';
import { GARDEN, gardenOf, gardenSections } from './courses.ts';
import { addonOf, plugin, type Plugin } from './plugin.ts';

/** A plug-in with which something is wrong, and its one activity in the garden. */
export function troubledActivity(
  component: string,
  { id, name }: { id: number; name: Text },
  methods: Plugin<object>['methods'],
) {
  // `init` is named for the app only when the methods have one: the seed bank has, the weather
  // station hasn't.
  return plugin({
    component,
    handlers: {
      main: {
        delegate: 'CoreCourseModuleDelegate',
        method: 'view',
        init: 'init' in methods ? 'init' : undefined,
        offlinefunctions: [],
      },
    },
    moduleType: {
      plural: { en: 'Garden tools', id: 'Alat kebun' },
      purpose: 'other',
      icon: 'M12 3v10M9 3h6M7 13h10v3a5 5 0 0 1-10 0z',
    },
    seed: (site) => {
      gardenOf(site);
      // `plugin` registers `moduleType` under this same name, as "seedbank" from "mod_seedbank",
      // so the module and its type agree.
      const modname = addonOf(component);
      addModule(site, {
        id,
        course: GARDEN,
        section: gardenSections.broken,
        modname,
        instance: 1,
        name,
      });
      return {};
    },
    methods,
  });
}
