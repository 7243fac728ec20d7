import type { Text } from '../core/text.ts';

export interface DashboardBlock {
  id: number;
  /** "__default" is the dashboard, "__courses" the page of courses. */
  page: '__default' | '__courses';
  name: string;
  region: 'content' | 'side-pre' | 'forced';
  hidden?: boolean;
  title?: Text;
  content?: Text;
  /** In place of a content: cards that lead to those of these courses in which one is. */
  cards?: number[];
  footer?: Text;
  customfilters?: { name: Text; courseids: number[] }[];
}

const week = {
  en: '<ul class="unlist"><li><a href="@site/course/view.php?id=2">Field trip: who brings what?</a><br><small>Budi Santoso</small></li><li><a href="@site/course/view.php?id=5">The hall is closed on Wednesday</a><br><small>Ratna Wulandari</small></li></ul>',
  id: '<ul class="unlist"><li><a href="@site/course/view.php?id=2">Kunjungan lapangan: siapa membawa apa?</a><br><small>Budi Santoso</small></li><li><a href="@site/course/view.php?id=5">Aula tutup hari Rabu</a><br><small>Ratna Wulandari</small></li></ul>',
};

const tag = (name: string, weight: number) =>
  `<li><a href="@site/course/view.php?id=2" class="s${weight}">${name}</a></li>`;

/** What everybody finds on their own pages. */
export const dashboardBlocks: DashboardBlock[] = [
  // A feed, since only feeds bring a title and markup of their own.
  {
    id: 24,
    page: '__default',
    name: 'rss_client',
    region: 'content',
    title: { en: 'This term', id: 'Semester ini' },
    cards: [2, 3, 4],
  },
  { id: 12, page: '__default', name: 'timeline', region: 'content' },
  { id: 19, page: '__default', name: 'recentlyaccesseditems', region: 'content' },
  { id: 11, page: '__default', name: 'myoverview', region: 'content' },
  // The app has nothing to show it with.
  {
    id: 13,
    page: '__default',
    name: 'canteen',
    region: 'content',
    title: { en: 'Canteen', id: 'Kantin' },
    content: { en: '<p>Today: gado-gado.</p>', id: '<p>Hari ini: gado-gado.</p>' },
  },
  {
    id: 14,
    page: '__default',
    name: 'recent_activity',
    region: 'content',
    hidden: true,
    content: { en: '<p>Nobody sees this.</p>', id: '<p>Tidak ada yang melihat ini.</p>' },
  },
  { id: 15, page: '__default', name: 'news_items', region: 'side-pre', content: week },
  {
    id: 16,
    page: '__default',
    name: 'rss_client',
    region: 'side-pre',
    title: { en: 'News from the city library', id: 'Kabar perpustakaan kota' },
    content: {
      en: '<ul><li><a href="https://perpustakaan.example/1">Open until nine during exams</a></li><li><a href="https://perpustakaan.example/2">Comics have moved to the first floor</a></li></ul>',
      id: '<ul><li><a href="https://perpustakaan.example/1">Buka sampai pukul sembilan selama ujian</a></li><li><a href="https://perpustakaan.example/2">Komik pindah ke lantai satu</a></li></ul>',
    },
  },
  {
    id: 17,
    page: '__default',
    name: 'tags',
    region: 'side-pre',
    content: `<ul class="tag_cloud">${tag('mangrove', 16)}${tag('gamelan', 9)}${tag('peluang', 5)}${tag('foto', 3)}</ul>`,
  },
  { id: 23, page: '__default', name: 'private_files', region: 'side-pre' },
  { id: 18, page: '__default', name: 'html', region: 'side-pre', content: '<p>&nbsp;</p>' },

  { id: 0, page: '__courses', name: 'myoverview', region: 'forced' },
  {
    id: 21,
    page: '__courses',
    name: 'myoverview',
    region: 'content',
    customfilters: [
      { name: { en: 'Lessons', id: 'Pelajaran' }, courseids: [2, 3, 4] },
      { name: { en: 'Clubs', id: 'Ekstrakurikuler' }, courseids: [5, 6] },
    ],
  },
  { id: 22, page: '__courses', name: 'news_items', region: 'side-pre', content: week },
];
