import { LAST_VIEWED_SITE_SCHEMA } from '@/services/course/last-viewed-table';
import { MODULE_DOWNLOADS_SITE_SCHEMA } from '@/services/downloads/module-records-table';
import { WHOLE_COURSES_SITE_SCHEMA } from '@/services/downloads/whole-courses-table';
import { FILEPOOL_SITE_SCHEMA } from '@/services/files/pool-tables';
import { PACKAGE_OWNERS_SITE_SCHEMA } from '@/services/packages/package-tables';
import { REMINDERS_SITE_SCHEMA } from '@/services/reminders/reminders-table';
import { SITE_CACHE_SITE_SCHEMA } from '@/services/sites/site-cache-table';
import { OFFLINE_SEND_SITE_SCHEMA } from '@/services/sync/offline-table';
import { SYNC_TIMES_SITE_SCHEMA } from '@/services/sync/sync-times-table';
import { EDITOR_DRAFTS_SITE_SCHEMA } from '@/ui/rich-text-editor/drafts-table';
import { SEARCH_HISTORY_SITE_SCHEMA } from '@/ui/search-box/search-history-table';

/** What services and shared pieces store about a site. Features declare their own tables in their modules. */
export const CORE_SERVICES_SITE_SCHEMAS = [
  EDITOR_DRAFTS_SITE_SCHEMA,
  FILEPOOL_SITE_SCHEMA,
  LAST_VIEWED_SITE_SCHEMA,
  MODULE_DOWNLOADS_SITE_SCHEMA,
  OFFLINE_SEND_SITE_SCHEMA,
  PACKAGE_OWNERS_SITE_SCHEMA,
  REMINDERS_SITE_SCHEMA,
  SEARCH_HISTORY_SITE_SCHEMA,
  SITE_CACHE_SITE_SCHEMA,
  SYNC_TIMES_SITE_SCHEMA,
  WHOLE_COURSES_SITE_SCHEMA,
];
