import { Translate } from '@/services/lang/translate';

/** Where the app keeps its own pictures of activity types. */
export const MODULE_ICONS_PATH = 'assets/img/mod/';

/** Stands for all types that have no picture of their own. */
const OTHER_TYPE = 'external-tool';

const TYPES_WITH_ICON = new Set([
  'assign',
  'bigbluebuttonbn',
  'book',
  'chat',
  'choice',
  'data',
  'feedback',
  'folder',
  'forum',
  'glossary',
  'h5pactivity',
  'imscp',
  'label',
  'lesson',
  'page',
  'quiz',
  'resource',
  'scorm',
  'survey',
  'url',
  'wiki',
  'workshop',
]);

export function hasOwnIcon(modname: string): boolean {
  return TYPES_WITH_ICON.has(modname);
}

export function ownIconOf(modname: string): string {
  return `${MODULE_ICONS_PATH}${hasOwnIcon(modname) ? modname : OTHER_TYPE}.svg`;
}

/** The name of an activity type in the app's language; without one the fallback, or what the site calls it. */
export function nameOfType(modname: string, fallback = ''): string {
  const key = `core.mod_${modname}`;
  const name = Translate.instant(key);

  return name === key ? fallback || modname : name;
}
