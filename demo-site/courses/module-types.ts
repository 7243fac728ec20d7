import type { Text } from '../core/text.ts';

export interface ModuleType {
  /** Where the ids of its modules begin, when a feature adds them: 100 for each type, so that none meet. */
  ids?: number;
  plural: Text;
  purpose:
    | 'content'
    | 'interactivecontent'
    | 'communication'
    | 'assessment'
    | 'collaboration'
    | 'interface'
    | 'other';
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
    ids: 2800,
    plural: { en: 'Forums', id: 'Forum' },
    purpose: 'collaboration',
    icon: 'M4 5h13v9H9l-5 4zM17 9h3v11l-4-3H9v-3',
  },
  assign: {
    ids: 1000,
    plural: { en: 'Assignments', id: 'Tugas' },
    purpose: 'assessment',
    icon: 'M7 4h10a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2zM9 2.5h6v3H9zM9 13l2.2 2.2L15.5 11',
  },
  quiz: {
    ids: 1100,
    plural: { en: 'Quizzes', id: 'Kuis' },
    purpose: 'assessment',
    icon: 'M6 3h12a1 1 0 0 1 1 1v16a1 1 0 0 1-1 1H6a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1zM9.5 9.500a2.5 2.5 0 1 1 3.6 2.200c-.8.4-1.1.9-1.1 1.800M12 16.800v.2',
  },
  workshop: {
    ids: 1200,
    plural: { en: 'Workshops', id: 'Lokakarya' },
    purpose: 'assessment',
    icon: 'M8.5 11a3.5 3.5 0 1 0 0-7 3.5 3.5 0 0 0 0 7zM2.5 20c0-4 3-6 6-6s6 2 6 6M15.5 4.500a3.5 3.5 0 0 1 0 6.300M17.5 14.500c2.3.8 4 2.6 4 5.5',
  },
  lesson: {
    ids: 1300,
    plural: { en: 'Lessons', id: 'Pelajaran' },
    purpose: 'interactivecontent',
    icon: 'M9 3h6v5H9zM3 16h6v5H3zM15 16h6v5h-6zM12 8v4M6 16v-4h12v4',
  },
  wiki: {
    ids: 1400,
    plural: { en: 'Wikis', id: 'Wiki' },
    purpose: 'collaboration',
    icon: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM3.5 9.500h17M3.5 14.500h17M12 3c5 5 5 13 0 18M12 3c-5 5-5 13 0 18',
  },
  glossary: {
    ids: 1500,
    plural: { en: 'Glossaries', id: 'Glosarium' },
    purpose: 'collaboration',
    icon: 'M6 3h12a1 1 0 0 1 1 1v17H6.500A1.5 1.5 0 0 1 5 19.500V4a1 1 0 0 1 1-1zM5 19.500A1.5 1.5 0 0 1 6.5 18H19M9 14l3-7.500L15 14M10 11.500h4',
  },
  data: {
    ids: 1600,
    plural: { en: 'Databases', id: 'Basis data' },
    purpose: 'collaboration',
    icon: 'M4 6c0-1.7 3.6-3 8-3s8 1.3 8 3-3.6 3-8 3-8-1.3-8-3zM4 6v12c0 1.7 3.6 3 8 3s8-1.3 8-3V6M4 12c0 1.7 3.6 3 8 3s8-1.3 8-3',
  },
  scorm: {
    ids: 1700,
    plural: { en: 'Learning packages', id: 'Paket belajar' },
    purpose: 'interactivecontent',
    icon: 'M3 8h18v12a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1zM3 8l2.5-5h13L21 8M12 3v5M10 12l4.5 2.7-4.5 2.700z',
  },
  h5pactivity: {
    ids: 1800,
    plural: { en: 'Interactive exercises', id: 'Latihan interaktif' },
    purpose: 'interactivecontent',
    icon: 'M12 3a4 4 0 0 1 4 4M8 7a4 4 0 0 1 4-4M10 14V7.500a1.5 1.5 0 0 1 3 0V12l4.5 1a2 2 0 0 1 1.5 2.300L18 21h-7l-4.5-5.500a1.4 1.4 0 0 1 2-2z',
  },
  feedback: {
    ids: 1900,
    plural: { en: 'Feedback', id: 'Umpan balik' },
    purpose: 'communication',
    icon: 'M4 10v4h3l8 5V5L7 10zM18.5 9.500a4 4 0 0 1 0 5M7 14l1.5 6H11l-1-4.5',
  },
  chat: {
    ids: 2000,
    plural: { en: 'Chats', id: 'Obrolan' },
    purpose: 'communication',
    icon: 'M4 4h10a1.5 1.5 0 0 1 1.5 1.500v6A1.5 1.5 0 0 1 14 13H8l-3.5 3v-3H4a1.5 1.5 0 0 1-1.5-1.500v-6A1.5 1.5 0 0 1 4 4zM18.5 8.500H20a1.5 1.5 0 0 1 1.5 1.500v6a1.5 1.5 0 0 1-1.5 1.500h-.5v3L16 17.500h-4',
  },
  choice: {
    ids: 2100,
    plural: { en: 'Choices', id: 'Pilihan' },
    purpose: 'communication',
    icon: 'M12 21v-8M12 13L5 6M12 13l7-7M5 11V6h5M19 11V6h-5',
  },
  survey: {
    ids: 2200,
    plural: { en: 'Surveys', id: 'Survei' },
    purpose: 'communication',
    icon: 'M4 20h16M6.5 20v-7M12 20V5M17.5 20V10',
  },
  book: {
    ids: 2300,
    plural: { en: 'Books', id: 'Buku' },
    purpose: 'content',
    icon: 'M12 6c-2-1.6-5-2-9-2v14c4 0 7 .4 9 2 2-1.6 5-2 9-2V4c-4 0-7 .4-9 2zM12 6v14',
  },
  folder: {
    ids: 2400,
    plural: { en: 'Folders', id: 'Folder' },
    purpose: 'content',
    icon: 'M3 6a1 1 0 0 1 1-1h5l2 3h9a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1z',
  },
  lti: {
    ids: 2500,
    plural: { en: 'External tools', id: 'Alat eksternal' },
    purpose: 'other',
    icon: 'M9 3.500a2 2 0 0 1 4 0V6h4.500a1 1 0 0 1 1 1v4H16a2 2 0 0 0 0 4h2.500v4.500a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V15h2a2 2 0 0 0 0-4H4V7a1 1 0 0 1 1-1h4z',
  },
  bigbluebuttonbn: {
    ids: 2600,
    plural: { en: 'Virtual classrooms', id: 'Kelas virtual' },
    purpose: 'communication',
    icon: 'M3 7h11a1 1 0 0 1 1 1v8a1 1 0 0 1-1 1H3a1 1 0 0 1-1-1V8a1 1 0 0 1 1-1zM15 11l6-3.5v9L15 13',
  },
  subsection: {
    ids: 2700,
    plural: { en: 'Subsections', id: 'Subbagian' },
    purpose: 'other',
    icon: 'M3 6a1 1 0 0 1 1-1h5l2 3h9a1 1 0 0 1 1 1v10a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1z',
  },
  // Added by the school itself.
  crossword: {
    plural: { en: 'Crosswords', id: 'Teka-teki silang' },
    purpose: 'assessment',
    icon: 'M4 4h16v16H4zM4 12h16M12 4v16M8 4v8M16 12v8',
  },
};
