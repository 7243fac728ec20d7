import { CoreUtils } from '@/services/util/utils';
import type {
  CoreSitePluginsContent,
  CoreSitePluginsDelegateName,
  CoreSitePluginsPlugin,
  CoreSitePluginsSchema,
  CoreSitePluginsTemplate,
} from './siteplugins.contract';

/** What became of the calls with which a handler starts. */
export interface CoreSitePluginsInitResult extends Partial<CoreSitePluginsContent> {
  /** Whose it is. */
  handlerName?: string;
  /** What the script of `init` returned. */
  jsResult?: unknown;
  /** Why the handler couldn't start. Its place shows this. */
  failure?: unknown;
}

/** What the handler's `method` answered, for the kinds that call it at the start. */
export interface CoreSitePluginsMethodResult {
  methodTemplates?: CoreSitePluginsTemplate[];
  methodOtherdata?: Record<string, unknown>;
  /** What its script returned. `componentInit` runs on each view that is made of the template. */
  methodJSResult?: Record<string, unknown>;
}

/** A handler of a plug-in that has started. */
export interface CoreSitePluginsHandler<
  Delegate extends CoreSitePluginsDelegateName = CoreSitePluginsDelegateName,
> {
  /** Unique on the site: the name under which it joins its delegate. */
  name: string;
  plugin: CoreSitePluginsPlugin;
  handlerSchema: CoreSitePluginsSchema<Delegate> & CoreSitePluginsMethodResult;
  initResult: CoreSitePluginsInitResult;
}

/** The key of one of a plug-in's texts. */
export const textKeyOf = ({ component }: CoreSitePluginsPlugin, name: string) =>
  `plugin.${component}.${name}`;

/** The key of the handler's title. */
export const titleOf = ({
  plugin,
  handlerSchema,
}: Pick<CoreSitePluginsHandler, 'plugin' | 'handlerSchema'>) =>
  textKeyOf(plugin, handlerSchema.displaydata?.title ?? 'pluginname');

/** Whether pulling refreshes the handler's page. */
export const isPulledToRefresh = (handler?: Pick<CoreSitePluginsHandler, 'handlerSchema'>) =>
  !CoreUtils.isFalseOrZero(handler?.handlerSchema.ptrenabled);

/** The markup of templates by their ids. */
export const templatesById = (templates: CoreSitePluginsTemplate[] = []) =>
  Object.fromEntries(templates.map(({ id, html }) => [id, html]));
