import type { Module } from './seed.ts';

/** What the courses begin with. Activities with functions of their own are added by their features. */
export const modules: Module[] = [
  {
    id: 10,
    course: 1,
    section: 1,
    modname: 'label',
    instance: 1,
    name: { en: 'Office hours', id: 'Jam buka tata usaha' },
    description: {
      en: '<p><strong>The school office</strong> is open from 7:00 to 14:30, on Fridays until 11:00.</p>',
      id: '<p><strong>Tata usaha</strong> buka pukul 07.00–14.30, hari Jumat sampai pukul 11.00.</p>',
    },
  },
  {
    id: 100,
    course: 2,
    section: 0,
    modname: 'page',
    instance: 1,
    name: { en: 'How this course works', id: 'Cara belajar di mata pelajaran ini' },
    completion: 'manual',
    files: [
      {
        filename: 'index.html',
        text: {
          en: `<p>We meet twice a week in the laboratory. What you need for each lesson stands in its section.</p>
<h3>Your marks</h3>
<table><thead><tr><th>Work</th><th>Share</th></tr></thead><tbody>
<tr><td>Field book</td><td>30%</td></tr><tr><td>Group report</td><td>40%</td></tr><tr><td>Final test</td><td>30%</td></tr></tbody></table>
<p>Questions? Come and see me after class, or write to me here.</p>`,
          id: `<p>Kita bertemu dua kali seminggu di laboratorium. Bahan setiap pertemuan ada di bagiannya masing-masing.</p>
<h3>Penilaian</h3>
<table><thead><tr><th>Tugas</th><th>Bobot</th></tr></thead><tbody>
<tr><td>Buku lapangan</td><td>30%</td></tr><tr><td>Laporan kelompok</td><td>40%</td></tr><tr><td>Ujian akhir</td><td>30%</td></tr></tbody></table>
<p>Ada pertanyaan? Temui saya setelah pelajaran, atau tulis di sini.</p>`,
        },
      },
    ],
  },
  {
    id: 110,
    course: 2,
    section: 1,
    modname: 'label',
    instance: 2,
    name: { en: 'Look closely', id: 'Amati baik-baik' },
    description: {
      en: '<p><img src="@pictures/mangrove.svg" alt="Three mangrove trees on stilt roots above the water" width="640" height="320"></p><p>Look at the roots: which part is under water at high tide?</p>',
      id: '<p><img src="@pictures/mangrove.svg" alt="Tiga pohon bakau dengan akar tunjang di atas air" width="640" height="320"></p><p>Perhatikan akarnya: bagian mana yang terendam saat pasang?</p>',
    },
  },
  {
    id: 120,
    course: 2,
    section: 1,
    modname: 'page',
    instance: 2,
    name: { en: 'Three ways to live with salt', id: 'Tiga cara hidup dengan garam' },
    description: {
      en: '<p>Ten minutes of reading before Tuesday.</p>',
      id: '<p>Bacaan sepuluh menit sebelum hari Selasa.</p>',
    },
    completion: 'manual',
    files: [
      {
        filename: 'index.html',
        text: {
          en: `<p><img src="@pictures/mangrove.svg" alt="Mangrove trees on stilt roots" width="640" height="320"></p>
<p>Sea water holds about 35 grams of salt in a litre. Most plants would die of thirst in it.</p>
<ol><li><em>Rhizophora</em> keeps salt out: its roots let hardly any of it in.</li>
<li><em>Avicennia</em> sweats it out: on a dry day you can see the crystals on its leaves.</li>
<li><em>Sonneratia</em> stores it in old leaves, and then drops them.</li></ol>
<blockquote><p>Lick a leaf of each. Which is which?</p></blockquote>`,
          id: `<p><img src="@pictures/mangrove.svg" alt="Pohon bakau dengan akar tunjang" width="640" height="320"></p>
<p>Satu liter air laut mengandung sekitar 35 gram garam. Kebanyakan tumbuhan akan mati kehausan di dalamnya.</p>
<ol><li><em>Rhizophora</em> menahan garam di luar: akarnya hampir tidak meloloskannya.</li>
<li><em>Avicennia</em> mengeluarkannya lewat daun: saat kering, kristalnya terlihat.</li>
<li><em>Sonneratia</em> menyimpannya di daun tua, lalu menggugurkannya.</li></ol>
<blockquote><p>Jilat sehelai daun dari masing-masing pohon. Mana yang mana?</p></blockquote>`,
        },
      },
    ],
  },
  {
    id: 200,
    course: 2,
    section: 2,
    modname: 'resource',
    instance: 1,
    name: { en: 'A food web to print', id: 'Jaring-jaring makanan untuk dicetak' },
    completion: 'manual',
    files: [{ filename: 'jaring-jaring makanan.svg', picture: 'foodweb.svg' }],
  },
  {
    id: 210,
    course: 2,
    section: 2,
    modname: 'url',
    instance: 1,
    name: { en: 'Tides at Tanjung Priok', id: 'Pasang surut di Tanjung Priok' },
    indent: 1,
    link: 'https://tides.example/tanjung-priok',
  },
  {
    id: 220,
    course: 2,
    section: 3,
    modname: 'page',
    instance: 3,
    name: { en: 'Meeting point and times', id: 'Titik kumpul dan waktu' },
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<p>We meet at 6:30 at the school gate. The bus is back at 13:00.</p>',
          id: '<p>Kita berkumpul pukul 06.30 di gerbang sekolah. Bus kembali pukul 13.00.</p>',
        },
      },
    ],
  },
  {
    id: 230,
    course: 2,
    section: 4,
    modname: 'page',
    instance: 4,
    name: { en: 'Coral reefs: first ideas', id: 'Terumbu karang: gagasan awal' },
    files: [{ filename: 'index.html', text: '<p>…</p>' }],
  },
  {
    id: 240,
    course: 2,
    section: 5,
    modname: 'url',
    instance: 2,
    name: { en: 'Fireflies in the mangroves', id: 'Kunang-kunang di hutan bakau' },
    link: 'https://fireflies.example/mangroves',
  },
  {
    id: 300,
    course: 3,
    section: 1,
    modname: 'page',
    instance: 5,
    name: { en: 'An hour at the market', id: 'Satu jam di pasar' },
    completion: 'manual',
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<p>Sit down in one place and write what you see, hear and smell. No opinions yet, only what is there.</p>',
          id: '<p>Duduklah di satu tempat dan catat apa yang kamu lihat, dengar, dan cium. Belum ada pendapat, hanya yang ada di sana.</p>',
        },
      },
    ],
  },
  {
    id: 400,
    course: 4,
    section: 1,
    modname: 'page',
    instance: 6,
    name: { en: 'Which sum wins?', id: 'Jumlah mana yang menang?' },
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<p>Throw two dice. The sum 7 comes up with \\( P = \\frac{6}{36} = \\frac{1}{6} \\). Why not 12?</p>',
          id: '<p>Lempar dua dadu. Jumlah 7 muncul dengan \\( P = \\frac{6}{36} = \\frac{1}{6} \\). Mengapa bukan 12?</p>',
        },
      },
    ],
  },
  {
    id: 500,
    course: 5,
    section: 1,
    modname: 'resource',
    instance: 2,
    name: { en: 'The slendro scale', id: 'Laras slendro' },
    description: {
      en: '<p>Five notes from low to high. Sing along!</p>',
      id: '<p>Lima nada dari rendah ke tinggi. Ikut bernyanyi!</p>',
    },
    files: [{ filename: 'slendro.wav', notes: [271, 311, 358, 410, 472, 542] }],
  },
  ...['Singa Nebah', 'Manyar Sewu', 'Ricik-Ricik', 'Kebo Giro', 'Gugur Gunung'].map(
    (tune, index): Module => ({
      id: 510 + index,
      course: 5,
      section: 1,
      modname: 'page',
      instance: 510 + index,
      name: tune,
      completion: 'manual',
      files: [
        {
          filename: 'index.html',
          text: {
            en: `<p>Play ${tune} slowly first, all together. Tick it off once you know it by heart.</p>`,
            id: `<p>Mainkan ${tune} pelan-pelan dulu, bersama-sama. Tandai kalau sudah hafal.</p>`,
          },
        },
      ],
    }),
  ),
  {
    id: 800,
    course: 8,
    section: 2,
    modname: 'page',
    instance: 7,
    name: { en: 'A page that is hidden', id: 'Halaman yang disembunyikan' },
    hidden: true,
    files: [{ filename: 'index.html', text: '<p>Psst.</p>' }],
  },
  {
    id: 805,
    course: 8,
    section: 2,
    modname: 'crossword',
    instance: 1,
    name: {
      en: 'A crossword that no app knows',
      id: 'Teka-teki silang yang tidak dikenal aplikasi',
    },
    grading: { grade: 10, advancedgrading: [{ method: 'rubric' }] },
  },
  {
    id: 810,
    course: 8,
    section: 2,
    modname: 'label',
    instance: 3,
    name: { en: 'Hostile markup', id: 'Markup berbahaya' },
    description:
      '<p onclick="document.title=\'hacked\'">Text <b>with</b> things that must not run.</p><script>document.title = "hacked"</script><img src="x" onerror="document.title=\'hacked\'"><a href="javascript:document.title=\'hacked\'">link</a><form action="https://elsewhere.example"><input name="password"></form><div style="position:fixed;inset:0;z-index:9999">over everything</div>',
  },
];
