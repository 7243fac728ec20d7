import type { Block, Module } from '../courses/seed.ts';

/** The forum with the news of the school. */
export const newsForum: Module = {
  id: 5,
  course: 1,
  section: 0,
  modname: 'forum',
  instance: 90,
  name: { en: 'News from school', id: 'Kabar sekolah' },
};

/**
 * The first of the links below leads to id 12, so both have to change together. Ids differ between
 * the modules here, while the instance 90 is shared by a forum, a page and a label: it counts only
 * within one kind.
 */
const rules: Module = {
  id: 12,
  course: 1,
  section: 1,
  modname: 'page',
  instance: 90,
  name: { en: 'House rules', id: 'Tata tertib' },
  files: [
    {
      filename: 'index.html',
      text: {
        en: '<ol><li>Be on time. The gate closes at 6:45.</li><li>Phones stay in the bag during lessons, unless they are needed.</li><li>Who makes a mess tidies it up.</li></ol>',
        id: '<ol><li>Datang tepat waktu. Gerbang ditutup pukul 06.45.</li><li>Selama pelajaran, ponsel disimpan di tas, kecuali diperlukan.</li><li>Yang mengotori, yang membersihkan.</li></ol>',
      },
    },
  ],
};

/** Pages of the site, of other sites, and of other apps. */
const links: { address: string; en: string; id: string }[] = [
  { address: '@site/mod/page/view.php?id=12', en: 'House rules', id: 'Tata tertib' },
  {
    address: '@site/mod/page/index.php?id=2',
    en: 'All pages of Biology 11',
    id: 'Semua halaman Biologi 11',
  },
  {
    address: '@site/mod/page/view.php?id=120',
    en: 'This week’s reading: Three ways to live with salt',
    id: 'Bacaan minggu ini: Tiga cara hidup dengan garam',
  },
  {
    address: '@site/course/view.php?id=1#inst101',
    en: 'What’s for lunch?',
    id: 'Makan siang apa hari ini?',
  },
  { address: '@site/user/index.php?id=1', en: 'Everybody at school', id: 'Semua warga sekolah' },
  { address: 'https://perpustakaan.example/', en: 'City library', id: 'Perpustakaan kota' },
  {
    address: 'mailto:bantuan@sma-nusantara.example',
    en: 'Write to the office',
    id: 'Surel ke tata usaha',
  },
  { address: 'tel:+62215550123', en: 'Call the office', id: 'Telepon tata usaha' },
];

/**
 * Builds one list for each language from the same links: the first entry reads "House rules" for
 * 'en' and "Tata tertib" for 'id', with the same address. Addresses and names go in unescaped, so
 * an entry has to be valid HTML already. It has to stand above siteHomeModules, which calls it
 * while the module loads.
 */
const listOfLinks = (language: 'en' | 'id') =>
  `<ul>${links.map((link) => `<li><a href="${link.address}">${link[language]}</a></li>`).join('')}</ul>`;

/** What stands on the site's home page and in its main menu. "@site" is the address of the site. */
export const siteHomeModules: Module[] = [
  {
    id: 6,
    course: 1,
    section: 0,
    modname: 'page',
    instance: 91,
    name: { en: 'Bells and breaks', id: 'Jam pelajaran' },
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<p>Lessons begin at 7:00 and last 45 minutes. The breaks are at 9:15 and at 12:00.</p>',
          id: '<p>Pelajaran mulai pukul 07.00, masing-masing 45 menit. Istirahat pukul 09.15 dan 12.00.</p>',
        },
      },
    ],
  },
  {
    id: 11,
    course: 1,
    section: 1,
    modname: 'label',
    instance: 90,
    name: { en: 'Where to find what', id: 'Tautan penting' },
    description: { en: listOfLinks('en'), id: listOfLinks('id') },
  },
  rules,
];

/**
 * Replaces whatever blocks the home page had. The menu has no content of its own here, unlike the
 * other two, which bring finished HTML in both languages.
 */
export const siteHomeBlocks: Block[] = [
  { name: 'site_main_menu', title: '', content: '' },
  {
    name: 'news_items',
    title: '',
    content: {
      en: '<ul class="unlist"><li>A blue water bottle and three left shoes wait in the office<br><small>Ratna Wulandari</small></li><li>No lessons on Friday<br><small>Ratna Wulandari</small></li></ul>',
      id: '<ul class="unlist"><li>Satu botol minum biru dan tiga sepatu kiri menunggu di tata usaha<br><small>Ratna Wulandari</small></li><li>Jumat libur<br><small>Ratna Wulandari</small></li></ul>',
    },
  },
  {
    name: 'rss_client',
    title: { en: 'Canteen', id: 'Kantin' },
    content: {
      en: '<ul><li>Today: gado-gado, or fried rice with egg</li><li>Tomorrow: chicken soup</li></ul>',
      id: '<ul><li>Hari ini: gado-gado, atau nasi goreng telur</li><li>Besok: soto ayam</li></ul>',
    },
  },
];
