/** The first segment of every route of site plug-ins. */
export const CORE_SITE_PLUGINS_PAGE_NAME = 'siteplugins';
