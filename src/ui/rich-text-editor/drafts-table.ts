import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'core_editor_drafts';
export const EDITOR_DRAFTS_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreEditorDrafts',
  version: 2,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'text', type: 'TEXT', notNull: true },
        { name: 'original', type: 'TEXT', notNull: true },
        { name: 'timemodified', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};
