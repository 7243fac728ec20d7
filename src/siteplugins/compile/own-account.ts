import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitePlugins, type CoreSitePluginsPreSets } from '../siteplugins';

/**
 * The services that know which account is in use, for the scripts of one account. What these have begun goes on until the
 * page starts anew, and somebody may use another account by then. For them, their own stays the current one.
 */
export function servicesOfAccount(site: CoreSite) {
  const own = (preSets?: CoreSitePluginsPreSets) => ({
    ...preSets,
    siteId: preSets?.siteId ?? site.id,
  });

  return {
    CoreSitesProvider: withOwn(CoreSites, {
      getCurrentSite: () => site,
      getRequiredCurrentSite: () => site,
      getCurrentSiteId: () => site.id,
      getSite: (siteId = site.id) => CoreSites.getSite(siteId),
    }),
    CoreSitePluginsService: withOwn(CoreSitePlugins, {
      getContent: (component, method, args, preSets) =>
        CoreSitePlugins.getContent(component, method, args, own(preSets)),
      callWS: (name, params, preSets) => CoreSitePlugins.callWS(name, params, own(preSets)),
      hasContent: (component, method, siteId = site.id) =>
        CoreSitePlugins.hasContent(component, method, siteId),
      invalidateContent: (component, method, args, siteId = site.id) =>
        CoreSitePlugins.invalidateContent(component, method, args, siteId),
      invalidateCallWS: (name, params, preSets) =>
        CoreSitePlugins.invalidateCallWS(name, params, own(preSets)),
    }),
  };
}

/** The service with some operations of its own. All others see the real one. */
const withOwn = <Service extends object>(service: Service, own: Partial<Service>): Service =>
  new Proxy(service, {
    get(_, name) {
      if (Object.hasOwn(own, name)) {
        return Reflect.get(own, name);
      }
      const value = Reflect.get(service, name);

      return typeof value === 'function' ? value.bind(service) : value;
    },
  });
