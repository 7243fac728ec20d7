import { hashAsciiStr } from '@/services/util/hash';
import { CORE_SITE_PLUGINS_PAGE_NAME } from '../constants';
import type { CoreSitePluginsArgs } from '../siteplugins';

/** Where the page for a method's content is. Other arguments make another page. */
export const contentPath = (component: string, method: string, args: CoreSitePluginsArgs) =>
  [
    CORE_SITE_PLUGINS_PAGE_NAME,
    'content',
    encodeURIComponent(component),
    encodeURIComponent(method),
    hashAsciiStr(JSON.stringify(args)),
  ].join('/');
