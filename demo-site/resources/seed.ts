import type { Text } from '../core/text.ts';
import type { Module, Section } from '../courses/seed.ts';

/** A chapter of a book. */
export interface Chapter {
  id: number;
  title: Text;
  text: Text;
  /** Belongs to the chapter before it. */
  isInside?: boolean;
  tags?: string[];
}

/** All kinds of materials, for the gamelan course: its sections from the third on. */
export const gamelanSections: Section[] = [
  {
    name: { en: 'The instruments', id: 'Alat musiknya' },
    summary: {
      en: '<p>Read, watch and listen before you come to the hall.</p>',
      id: '<p>Baca, tonton, dan dengarkan sebelum datang ke aula.</p>',
    },
  },
  { name: { en: 'For practising at home', id: 'Untuk latihan di rumah' } },
  {
    name: { en: 'When you want to know more', id: 'Kalau ingin tahu lebih banyak' },
    summary: {
      en: '<p>Nobody will ask you about this.</p>',
      id: '<p>Tidak akan ditanyakan.</p>',
    },
    inside: 3,
  },
];

const materials: Omit<Module, 'course' | 'instance'>[] = [
  {
    id: 520,
    section: 2,
    modname: 'label',
    name: { en: 'Take off your shoes', id: 'Lepas sepatu' },
    description: {
      en: '<p><img src="@pictures/gamelan.svg" alt="Gongs and a saron" width="640" height="320"></p><p>Before you sit down: shoes off, and never step over an instrument.</p>',
      id: '<p><img src="@pictures/gamelan.svg" alt="Gong dan saron" width="640" height="320"></p><p>Sebelum duduk: lepas sepatu, dan jangan melangkahi alat musik.</p>',
    },
    completion: 'manual',
  },
  {
    id: 521,
    section: 2,
    modname: 'resource',
    name: { en: 'The place of each instrument', id: 'Letak setiap alat' },
    description: {
      en: '<p>Gongs at the back, drums in the middle.</p>',
      id: '<p>Gong di belakang, kendang di tengah.</p>',
    },
    files: [{ filename: 'letak.svg', picture: 'gamelan.svg' }],
  },
  {
    id: 522,
    section: 2,
    modname: 'resource',
    name: { en: 'How to strike the saron', id: 'Cara menabuh saron' },
    files: [{ filename: 'saron.webm', media: 'saron.webm' }],
  },
  {
    id: 523,
    section: 2,
    modname: 'resource',
    name: { en: 'Find the rhythm', id: 'Temukan iramanya' },
    completion: [{ rule: 'view', description: { en: 'Try it', id: 'Coba' } }],
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<!doctype html><html lang="en"><title>Find the rhythm</title><link rel="stylesheet" href="style.css"><h1>Find the rhythm</h1><p>Tap the gong with every eighth beat.</p><iframe src="parts/gong.html" title="Gong"></iframe></html>',
          id: '<!doctype html><html lang="id"><title>Temukan iramanya</title><link rel="stylesheet" href="style.css"><h1>Temukan iramanya</h1><p>Ketuk gong pada setiap ketukan kedelapan.</p><iframe src="parts/gong.html" title="Gong"></iframe></html>',
        },
      },
      {
        filename: 'style.css',
        text: 'body { margin: 1rem; background: #f6ead2; color: #3a2415; font: 1.1rem/1.5 system-ui } h1 { font-size: 1.4rem } iframe { width: 100%; height: 14rem; border: 0 } button { display: block; width: 9rem; height: 9rem; margin: auto; border: .8rem solid #7a4a25; border-radius: 50%; background: #b07a33; color: #fff; font: inherit }',
      },
      {
        folder: 'parts',
        filename: 'gong.html',
        text: {
          en: '<!doctype html><html lang="en"><title>Gong</title><link rel="stylesheet" href="../style.css"><button>Gong</button><p>You have struck it <output></output> times.</p><script>const count = document.querySelector("output"); const show = () => count.textContent = localStorage.gongs || 0; document.querySelector("button").onclick = () => { localStorage.gongs = Number(localStorage.gongs || 0) + 1; show(); }; show();</script></html>',
          id: '<!doctype html><html lang="id"><title>Gong</title><link rel="stylesheet" href="../style.css"><button>Gong</button><p>Kamu sudah memukulnya <output></output> kali.</p><script>const count = document.querySelector("output"); const show = () => count.textContent = localStorage.gongs || 0; document.querySelector("button").onclick = () => { localStorage.gongs = Number(localStorage.gongs || 0) + 1; show(); }; show();</script></html>',
        },
      },
    ],
  },
  {
    id: 2300,
    section: 2,
    modname: 'book',
    name: { en: 'A small book of the gamelan', id: 'Buku kecil tentang gamelan' },
    description: {
      en: '<p>Four short chapters. Read one a week.</p>',
      id: '<p>Empat bab pendek. Satu bab seminggu.</p>',
    },
    completion: [
      { rule: 'view', description: { en: 'Read it to the end', id: 'Baca sampai selesai' } },
    ],
  },
  {
    id: 530,
    section: 3,
    modname: 'resource',
    name: { en: 'Notation of three tunes', id: 'Notasi tiga lagu' },
    files: [
      {
        filename: 'notasi.pdf',
        pages: [
          {
            en: 'Manyar Sewu\n1 2 3 2   1 2 3 2\n5 6 5 3   2 1 2 (6)',
            id: 'Manyar Sewu\n1 2 3 2   1 2 3 2\n5 6 5 3   2 1 2 (6)',
          },
          {
            en: 'Ricik-Ricik\n3 5 6 5   6 5 3 2\nPlay it four times.',
            id: 'Ricik-Ricik\n3 5 6 5   6 5 3 2\nMainkan empat kali.',
          },
          {
            en: 'Gugur Gunung\n1 6 5 3   2 3 5 6\nSlow down at the end.',
            id: 'Gugur Gunung\n1 6 5 3   2 3 5 6\nPerlambat di akhir.',
          },
        ],
      },
    ],
  },
  {
    id: 531,
    section: 3,
    modname: 'resource',
    name: { en: 'The words of the songs', id: 'Syair lagu' },
    files: [
      {
        filename: 'syair.txt',
        text: 'Gugur gunung, tandang gawe\nSayuk-sayuk rukun bebarengan\n',
      },
    ],
  },
  {
    id: 2400,
    section: 3,
    modname: 'folder',
    name: { en: 'Parts to play along with', id: 'Rekaman untuk diiringi' },
    files: [
      {
        filename: 'baca dulu.txt',
        text: { en: 'Begin with the slow ones.\n', id: 'Mulai dari yang lambat.\n' },
      },
      { folder: 'Saron', filename: 'laras.wav', notes: [271, 311, 358, 410, 472] },
      { folder: 'Saron', filename: 'notasi.pdf', pages: ['Saron\n1 2 3 5 6', 'Saron\n6 5 3 2 1'] },
      { folder: 'Saron/Lambat', filename: 'manyar sewu.wav', notes: [271, 311, 358, 311, 271] },
      { folder: 'Gong', filename: 'gong.wav', notes: [68, 68] },
    ],
  },
  {
    id: 2500,
    section: 3,
    modname: 'lti',
    name: { en: 'Practice room', id: 'Ruang latihan' },
    description: {
      en: '<p>Record yourself there. Only your teacher hears it.</p>',
      id: '<p>Rekam permainanmu di sana. Hanya gurumu yang mendengarnya.</p>',
    },
    completion: [{ rule: 'view', description: { en: 'Go there once', id: 'Kunjungi sekali' } }],
  },
  ...[
    {
      name: { en: 'Museums with a gamelan', id: 'Museum yang punya gamelan' },
      link: 'https://museum.example/gamelan',
    },
    {
      name: { en: 'How bronze is cast', id: 'Cara perunggu dicor' },
      link: '@site/',
      display: 'frame' as const,
    },
    {
      name: { en: 'A picture from the palace', id: 'Gambar dari keraton' },
      link: '@pictures/gamelan.svg',
    },
    {
      name: { en: 'Where we play on Sunday', id: 'Tempat pentas hari Minggu' },
      link: '@site/mod/label/view.php?id=520',
    },
    {
      name: { en: 'Write to the makers of gongs', id: 'Surat untuk perajin gong' },
      link: 'mailto:gong@example.com?subject=Gong',
    },
    { name: { en: 'Call the hall', id: 'Telepon aula' }, link: 'tel:+62215550100' },
  ].map((entry, index) => ({ id: 540 + index, section: 4, modname: 'url', ...entry })),
  {
    id: 2700,
    section: 3,
    modname: 'subsection',
    name: gamelanSections[2].name,
    opensSection: 4,
  },
];

export const gamelanMaterials: Module[] = materials.map((module) => ({
  course: 5,
  instance: module.id,
  ...module,
}));

/** For the course with the special cases. */
export const oddMaterials: Module[] = [
  {
    id: 811,
    name: { en: 'A page with a missing picture', id: 'Halaman yang gambarnya hilang' },
    modname: 'resource',
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<!doctype html><title>Moved house</title><h1>We have moved</h1><img src="map.svg" alt="The map is gone">',
          id: '<!doctype html><title>Pindah</title><h1>Kami sudah pindah</h1><img src="map.svg" alt="Petanya hilang">',
        },
      },
      { filename: 'map.svg', picture: 'mangrove.svg', isMissing: true },
    ],
  },
  {
    id: 812,
    name: { en: 'A link that no app should open', id: 'Tautan yang tidak boleh dibuka' },
    modname: 'url',
    link: 'javascript:alert(document.domain)',
  },
  {
    id: 813,
    name: { en: 'An empty folder', id: 'Folder kosong' },
    modname: 'folder',
    files: [],
  },
  {
    id: 814,
    name: { en: 'A plan that changes', id: 'Rencana yang berubah' },
    modname: 'resource',
    changesEvery: 600,
    files: [{ filename: 'plan.txt', text: 'Monday: Bogor\n' }],
  },
].map((module) => ({ course: 8, section: 2, instance: module.id, ...module }) as Module);

export const chapters: Chapter[] = [
  {
    id: 1,
    title: { en: 'One instrument, many hands', id: 'Satu alat, banyak tangan' },
    text: {
      en: '<p><img src="@pictures/gamelan.svg" alt="Gongs and a saron" width="640" height="320"></p><p>A gamelan is not many instruments but one, which twenty people play together. Nobody is the star: whoever plays louder than the others plays wrong.</p><p>Each gamelan has <a href="@book/4">its own tuning</a>. You can’t borrow a gong from the neighbours.</p>',
      id: '<p><img src="@pictures/gamelan.svg" alt="Gong dan saron" width="640" height="320"></p><p>Gamelan bukan banyak alat, melainkan satu alat yang dimainkan dua puluh orang. Tidak ada bintangnya: yang terdengar paling keras berarti salah.</p><p>Setiap gamelan punya <a href="@book/4">laras sendiri</a>. Gong tetangga tidak bisa dipinjam.</p>',
    },
    tags: ['gamelan'],
  },
  {
    id: 2,
    title: { en: 'Bronze and wood', id: 'Perunggu dan kayu' },
    text: {
      en: '<p>The keys are of bronze, ten parts of copper to three of tin. The frame is of jackfruit wood.</p><table><thead><tr><th>Instrument</th><th>What it does</th></tr></thead><tbody><tr><td>Saron</td><td>plays the tune</td></tr><tr><td>Gong</td><td>ends each round</td></tr><tr><td>Kendang</td><td>leads</td></tr></tbody></table>',
      id: '<p>Bilahnya dari perunggu: sepuluh bagian tembaga dan tiga bagian timah. Rangkanya dari kayu nangka.</p><table><thead><tr><th>Alat</th><th>Tugasnya</th></tr></thead><tbody><tr><td>Saron</td><td>memainkan lagu</td></tr><tr><td>Gong</td><td>menutup setiap putaran</td></tr><tr><td>Kendang</td><td>memimpin</td></tr></tbody></table>',
    },
  },
  {
    id: 3,
    title: { en: 'The great gong', id: 'Gong besar' },
    text: {
      en: '<p>It weighs as much as a grown-up and has a name of its own. Ours is called Kyai Guntur, “Sir Thunder”.</p>',
      id: '<p>Beratnya seperti orang dewasa dan punya nama sendiri. Gong kita bernama Kyai Guntur.</p>',
    },
    isInside: true,
    tags: ['gamelan', 'gong'],
  },
  {
    id: 4,
    title: { en: 'Two scales', id: 'Dua laras' },
    text: {
      en: '<p><em>Slendro</em> has five notes and sounds open. <em>Pelog</em> has seven, and most tunes use five of them.</p>',
      id: '<p><em>Slendro</em> punya lima nada dan terdengar lapang. <em>Pelog</em> punya tujuh, dan kebanyakan lagu memakai lima di antaranya.</p>',
    },
  },
  {
    id: 5,
    title: { en: 'Listening', id: 'Mendengarkan' },
    text: {
      en: '<p>You have reached the end. Now close the book, and listen to the others.</p>',
      id: '<p>Sudah selesai. Sekarang tutup bukunya, dan dengarkan yang lain.</p>',
    },
  },
];
