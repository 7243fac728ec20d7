import type { Text } from '../core/text.ts';

interface ModuleType {
  plural: Text;
  purpose: 'content' | 'communication' | 'assessment' | 'collaboration' | 'interface';
  /** The lines of its icon, in a square of 24. */
  icon: string;
}

/** The kinds of activities and resources that courses can hold. */
export const moduleTypes: Record<string, ModuleType> = {
  label: {
    plural: { en: 'Text and media areas', id: 'Area teks dan media' },
    purpose: 'content',
    icon: 'M4 6h16M4 12h16M4 18h9',
  },
  page: {
    plural: { en: 'Pages', id: 'Halaman' },
    purpose: 'content',
    icon: 'M6 3h8l4 4v14H6zM14 3v4h4M9 12h6M9 16h6',
  },
  resource: {
    plural: { en: 'Files', id: 'Berkas' },
    purpose: 'content',
    icon: 'M6 3h8l4 4v14H6zM14 3v4h4M12 11v6M9 14l3 3 3-3',
  },
  url: {
    plural: { en: 'Links', id: 'Tautan' },
    purpose: 'content',
    icon: 'M10 14l4-4M8 12l-2 2a3 3 0 0 0 4 4l2-2M16 12l2-2a3 3 0 0 0-4-4l-2 2',
  },
  forum: {
    plural: { en: 'Forums', id: 'Forum' },
    purpose: 'collaboration',
    icon: 'M4 5h13v9H9l-5 4zM17 9h3v11l-4-3H9v-3',
  },
  // Added by the school itself.
  crossword: {
    plural: { en: 'Crosswords', id: 'Teka-teki silang' },
    purpose: 'assessment',
    icon: 'M4 4h16v16H4zM4 12h16M12 4v16M8 4v8M16 12v8',
  },
};
