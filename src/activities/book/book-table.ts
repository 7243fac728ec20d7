import type { CoreDbSchema } from '@/services/db/schema';

export const LAST_CHAPTERS_TABLE = 'addon_mod_book_last_chapter_viewed';

/** Where people have stopped reading. */
export const ADDON_MOD_BOOK_SITE_SCHEMA: CoreDbSchema = {
  name: 'AddonModBookProvider',
  version: 1,
  tables: [
    {
      name: LAST_CHAPTERS_TABLE,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true },
        { name: 'chapterid', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};
