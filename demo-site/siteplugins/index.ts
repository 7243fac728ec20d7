/*
 * Answers the app's two requests about plug-ins: which ones there are, and what a page of one of
 * them holds. Both look through the site's features, where an entry with a `plugin` counts as one.
 * `recordOf` describes it to the app with its handlers, whose method names the app sends back to
 * fetch content.
 */
import type { CoreSitePluginsPlugin } from '../../src/siteplugins/siteplugins.contract.ts';
import { refuse } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { say, type Language } from '../core/text.ts';
import { feature } from '../feature.ts';
import { addonOf, type Plugin, type PluginFeature } from './plugin.ts';

export default feature({
  name: 'siteplugins',
  isOn: (site) => !!site.settings.plugins,
  seed: () => ({}),

  functions: {
    tool_mobile_get_plugins: (_, { site }) => ({
      plugins: pluginsOf(site).map(({ plugin }) => recordOf(plugin)),
    }),

    tool_mobile_get_content: async ({ component, method, args = {} }, call) => {
      const found = pluginsOf(call.site).find(({ plugin }) => plugin.component === component);
      // `Object.hasOwn` keeps inherited names such as 'toString' from passing as methods.
      if (!found || !Object.hasOwn(found.plugin.methods, method)) {
        refuse('unknownfunction');
      }
      const data = call.site.dataOf(found);
      // `data` comes after the spread, so the method sees the state of its own plug-in.
      const { html, ...content } = await found.plugin.methods[method](args, { ...call, data });

      // What the method returns comes last and replaces the empty defaults. Without `html`, as
      // with an `init`, the list of templates stays empty.
      return {
        templates: html === undefined ? [] : [{ id: 'main', html }],
        javascript: '',
        otherdata: {},
        ...content,
      };
    },
  },
});

const pluginsOf = (site: DemoSite) =>
  site.features.filter((entry): entry is PluginFeature => 'plugin' in entry);

function recordOf(plugin: Plugin): CoreSitePluginsPlugin {
  const { component, version = '2026120100', handlers, texts = {}, styles } = plugin;
  const textsIn = (language: Language) =>
    Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, say(text, language)]));

  return {
    component,
    addon: addonOf(component),
    version,
    handlers,
    lang: { en: textsIn('en'), id: textsIn('id') },
    styles,
  };
}
