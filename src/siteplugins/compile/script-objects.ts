import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSitePlugins } from '../siteplugins';

/** What scripts of plug-ins find in `this`, by name: the app's services, and classes to build on. */
export async function getScriptObjects(): Promise<Record<string, unknown>> {
  return {
    CoreDomUtilsProvider: CoreDomUtils,
    CoreEvents,
    CoreSitePluginsService: CoreSitePlugins,
    TranslateService: Translate,
  };
}
