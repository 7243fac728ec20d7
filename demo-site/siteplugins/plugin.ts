import type {
  CoreSitePluginsContent,
  CoreSitePluginsSchema,
} from '../../src/siteplugins/siteplugins.contract.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { moduleTypes, type ModuleType } from '../courses/module-types.ts';
import { feature, type Call, type Feature } from '../feature.ts';

/** What a method or a function gets from the app. Nobody has checked it, and the fields of forms are texts. */
export type Args = Record<string, unknown>;

/** What a method answers. `html` is short for one template. */
export type Content = Partial<CoreSitePluginsContent> & { html?: string };

export interface Plugin<Data = unknown> {
  /** Its type and its name, as in "mod_logbook". */
  component: string;
  version?: string;
  /** What it adds to the app, by names of its own. */
  handlers: Record<string, CoreSitePluginsSchema>;
  /** Markup has them as "plugin.<component>.<name>". */
  texts?: Record<string, Text>;
  styles?: string;
  /** For an activity: how courses show those of its type. */
  moduleType?: ModuleType;
  /** What it keeps when a site starts. */
  seed?(site: DemoSite): Data;
  /** What handlers name as their `method` or `init`, and what markup opens. */
  methods: Record<string, (args: Args, call: Call<Data>) => Content | Promise<Content>>;
  /** Functions of the site that its markup and its scripts call. */
  functions?: Record<string, (params: Args, call: Call<Data>) => unknown>;
  /** Which of the sites with plug-ins have it; all when absent. */
  isOn?(site: DemoSite): boolean;
}

export type PluginFeature = Feature & { plugin: Plugin };

/** Declares a plug-in for the app. Every `*.plugin.ts` in this folder is one. */
export function plugin<Data = object>(definition: Plugin<Data>) {
  const { component, moduleType, seed, functions, isOn } = definition;
  if (moduleType) {
    moduleTypes[addonOf(component)] = moduleType;
  }

  return {
    ...feature<Data>({
      name: component,
      isOn: (site) => !!site.settings.plugins && (isOn?.(site) ?? true),
      seed: seed ?? (() => ({}) as Data),
      functions,
    }),
    plugin: definition,
  };
}

export const addonOf = (component: string) => component.slice(component.indexOf('_') + 1);

/** Whether it is the site that nobody has updated for years. */
export const isOldSite = ({ settings }: DemoSite) => settings.release.startsWith('3.');
