/** The path of packages in a site: "mod_scorm/2/1700". */
export const ADDON_MOD_SCORM_PAGE_NAME = 'mod_scorm';
/** The owner of the files, stored answers and unsent work of packages. */
export const ADDON_MOD_SCORM_COMPONENT = 'mod_scorm';
