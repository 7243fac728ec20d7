/*
 * Supplies the sample entries of the blog, in English and Indonesian. Nine are written out in
 * full, to show drafts, attachments, tags, comments and a later change, and fourteen short ones
 * from shortEntries follow them. The order matters: the blog numbers the entries from the end of
 * the list, so a new one at the top gets the highest id and leaves the others as they are, while
 * one in the middle shifts the ids of all above it. The array is filled as the module loads, so
 * the constants it uses have to stand above it; shortEntries may stand below, because function
 * declarations are hoisted.
 */
import type { Attachment } from '../core/attachments.ts';
import type { Text } from '../core/text.ts';
import { printPages } from '../media/documents.ts';
import { pictures } from '../media/pictures.ts';

/**
 * Only the author, the age, the title and the text are required. seedEntry in the blog fills in
 * the rest: a missing course or cmid becomes 0, missing files an empty list, and a missing
 * elsewhere an empty string.
 */
export interface SampleEntry {
  /**
   * The user id of the author. That person sees the entry even as a draft, and the tags are stored
   * under the same id.
   */
  by: number;
  /**
   * Counted back from the site's own present, so the entries never grow old. It should rise down
   * the list: the blog sorts by time first, and ids fall in the order of the list, so the two
   * agree only then.
   */
  daysAgo: number;
  /**
   * Plain text, unlike the entry itself, so it may hold a bare less-than sign or ampersand, as the
   * entry about the dice game does.
   */
  title: Text;
  /** Markup. */
  text: Text;
  /**
   * Left out for a published entry. A draft still takes an id, but only its author gets to see it,
   * and the block of recent entries skips it.
   */
  isDraft?: boolean;
  /** What it is about. */
  course?: number;
  /**
   * The activity that the entry is about, within the course. For others to see the entry, the
   * checks of the course and of the activity both have to pass.
   */
  cmid?: number;
  /**
   * The time of change is left out because it depends on when the site is seeded. Files get the
   * time at which their entry was created.
   */
  files?: Omit<Attachment, 'modified'>[];
  /**
   * Plain strings and not translated texts, so a tag reads the same in both languages.
   */
  tags?: string[];
  /**
   * Oldest first: the place in this list sets the time, one hour after the entry for the first,
   * two for the second.
   */
  comments?: { by: number; text: Text }[];
  /** Where it was written, when that isn't here. */
  elsewhere?: string;
  /** How many days later it was changed. */
  changedAfter?: number;
}

/**
 * Each name takes the number at the same place on the right, so a new one has to go in at the same
 * position on both sides. The fifth, user 6, is the one whom the blog lets read but not write, and
 * so has a comment below but no entry.
 */
const [RATNA, BUDI, SITI, MADE, MARIA, WAWAN] = [2, 3, 4, 5, 6, 43];

/**
 * The name serves both as the name of the attachment and as the key of the picture. A name that
 * isn't among the pictures gives undefined as content.
 */
const picture = (filename: string) => ({ filename, content: pictures[filename] });

/** The newest first. */
export const sampleEntries: SampleEntry[] = [
  {
    by: SITI,
    daysAgo: 1,
    title: { en: 'Three crabs, one picture', id: 'Tiga kepiting, satu foto' },
    text: {
      en: '<p>It took us a whole day to find all three crabs in Budi’s picture. The last one hides behind the middle root, and it is <strong>blue</strong>.</p><p>Next time I’ll bring binoculars.</p>',
      id: '<p>Kami butuh sehari penuh untuk menemukan ketiga kepiting di foto Pak Budi. Yang terakhir bersembunyi di balik akar tengah, dan warnanya <strong>biru</strong>.</p><p>Lain kali aku bawa teropong.</p>',
    },
    course: 2,
    files: [picture('mangrove.svg')],
    tags: ['mangrove', 'laut'],
    comments: [
      { by: MADE, text: { en: 'Bring a towel as well.', id: 'Bawa handuk juga.' } },
      {
        by: BUDI,
        text: {
          en: 'Males turn blue when they court.',
          id: 'Pejantan membiru saat memikat betina.',
        },
      },
    ],
  },
  {
    by: SITI,
    daysAgo: 2,
    isDraft: true,
    title: { en: 'Why I want to study medicine', id: 'Mengapa aku ingin kuliah kedokteran' },
    text: {
      en: '<p>My grandmother was a midwife in a village without a road…</p>',
      id: '<p>Nenekku bidan di desa yang tidak punya jalan…</p>',
    },
  },
  {
    by: BUDI,
    daysAgo: 3,
    changedAfter: 1,
    title: { en: 'What to pack for the mangroves', id: 'Yang perlu dibawa ke hutan mangrove' },
    text: {
      en: '<ul><li>boots or old shoes</li><li>a glass jar with a lid</li><li>a hat, and water for two hours</li></ul><p>The list is also there to print.</p>',
      id: '<ul><li>sepatu bot atau sepatu lama</li><li>toples kaca yang ada tutupnya</li><li>topi, dan air minum untuk dua jam</li></ul><p>Daftarnya juga bisa dicetak.</p>',
    },
    course: 2,
    cmid: 120,
    files: [
      {
        filename: 'packing list.pdf',
        content: printPages(['Boots or old shoes', 'A glass jar with a lid', 'A hat, and water']),
      },
    ],
    tags: ['mangrove', 'keselamatan'],
  },
  {
    by: MADE,
    daysAgo: 4,
    title: { en: 'If x < 3 & y > 2, who wins?', id: 'Jika x < 3 & y > 2, siapa menang?' },
    text: {
      en: '<p>A game for two with dice. Whoever rolls below three takes a stone, above two you give one back.</p>',
      id: '<p>Permainan dadu untuk dua orang. Yang mendapat di bawah tiga mengambil batu, di atas dua mengembalikan satu.</p>',
    },
    files: [picture('dice.svg')],
    tags: ['peluang', 'statistik'],
  },
  {
    by: RATNA,
    daysAgo: 5,
    title: { en: 'The site was away for an hour', id: 'Situs sempat tidak bisa dibuka sejam' },
    text: {
      en: '<p>On Tuesday morning, nobody could sign in. What you had written is all there. Sorry for that!</p>',
      id: '<p>Selasa pagi tidak ada yang bisa masuk. Semua yang kalian tulis masih ada. Mohon maaf!</p>',
    },
  },
  {
    by: WAWAN,
    daysAgo: 6,
    elsewhere: 'https://wawan-memotret.example/2026/rain',
    title: { en: 'Photographing rain', id: 'Memotret hujan' },
    text: {
      en: '<p>Rain shows only against something dark. Stand below a roof, look towards the light…</p>',
      id: '<p>Hujan hanya terlihat di depan sesuatu yang gelap. Berdirilah di bawah atap, hadap ke arah cahaya…</p>',
    },
    tags: ['fotografi', 'hujan'],
  },
  {
    by: SITI,
    daysAgo: 8,
    title: { en: 'Doubles with my sister', id: 'Ganda dengan kakakku' },
    text: {
      en: '<p>We lost, 19:21 and 20:22. We have never been that close.</p>',
      id: '<p>Kami kalah, 19:21 dan 20:22. Belum pernah setipis itu.</p>',
    },
    tags: ['bulu tangkis'],
    comments: [{ by: MARIA, text: { en: 'Next time!', id: 'Lain kali pasti!' } }],
  },
  {
    by: BUDI,
    daysAgo: 9,
    isDraft: true,
    title: { en: 'Ideas for the next project', id: 'Gagasan untuk proyek berikutnya' },
    text: { en: '<p>Bees on the roof?</p>', id: '<p>Lebah di atap?</p>' },
  },
  {
    by: MADE,
    daysAgo: 10,
    title: { en: 'My first gong', id: 'Gong pertamaku' },
    text: {
      en: '<p>You strike it once in sixteen beats, and everybody waits for you. I have never counted so carefully.</p>',
      id: '<p>Dipukul sekali tiap enam belas ketukan, dan semua menunggumu. Belum pernah aku menghitung seteliti itu.</p>',
    },
    course: 5,
    files: [picture('gamelan.svg')],
    tags: ['gamelan'],
  },
  ...shortEntries(),
];

/** Enough for a third page. */
function shortEntries(): SampleEntry[] {
  // The texts are without markup here, as the paragraph is put around them below. A fourth item
  // ties the entry to a course; without it the entry is about none. With the nine above, these
  // fourteen make 23. Pages hold ten, and two entries are drafts by different people, so somebody
  // who wrote neither and can open all the courses sees 21, with a single one on the third page.
  // Taking one away would cost that reader the page.
  const lines: [by: number, title: Text, text: Text, course?: number][] = [
    [
      20,
      { en: 'The river at five in the morning', id: 'Sungai pukul lima pagi' },
      {
        en: 'Nobody there but a heron and me. He catches more than I do.',
        id: 'Hanya ada seekor bangau dan aku. Tangkapannya lebih banyak.',
      },
      11,
    ],
    [
      21,
      { en: 'A disc in muddy water', id: 'Cakram di air keruh' },
      {
        en: 'We saw it down to 40 cm. After the rain, to 12.',
        id: 'Terlihat sampai 40 cm. Setelah hujan, 12.',
      },
      11,
    ],
    [
      SITI,
      { en: 'Soto like my aunt makes it', id: 'Soto ala tanteku' },
      {
        en: 'The secret is to roast the turmeric first.',
        id: 'Rahasianya: kunyitnya dibakar dulu.',
      },
    ],
    [
      30,
      { en: 'A train that stops at the sea', id: 'Kereta yang berhenti di laut' },
      {
        en: 'The last station has a bench that faces the waves.',
        id: 'Stasiun terakhirnya punya bangku yang menghadap ombak.',
      },
    ],
    [
      BUDI,
      { en: 'Books for the holidays', id: 'Buku untuk liburan' },
      {
        en: 'Three thin ones and a thick one. The list hangs in the library.',
        id: 'Tiga yang tipis dan satu yang tebal. Daftarnya ada di perpustakaan.',
      },
    ],
    [
      22,
      { en: 'How to lose at chess', id: 'Cara kalah main catur' },
      { en: 'Play my little brother.', id: 'Lawan saja adikku.' },
    ],
    [
      MADE,
      { en: 'My bicycle has a name now', id: 'Sepedaku sekarang punya nama' },
      { en: 'It is called “Late again”.', id: 'Namanya “Telat lagi”.' },
    ],
    [
      23,
      { en: 'Rehearsal without a light', id: 'Latihan tanpa lampu' },
      {
        en: 'The power was out, so we played the second act with phones in our hands.',
        id: 'Listrik padam, jadi babak kedua kami mainkan dengan ponsel di tangan.',
      },
    ],
    [
      RATNA,
      { en: 'Three passwords that nobody guesses', id: 'Tiga kata sandi yang tidak bisa ditebak' },
      {
        en: 'None of them is “student”. Four random words are better than one clever one.',
        id: 'Tidak satu pun “student”. Empat kata acak lebih baik daripada satu yang cerdik.',
      },
    ],
    [
      SITI,
      { en: 'What a stethoscope hears', id: 'Yang didengar stetoskop' },
      {
        en: 'My own heart was louder than that of the cat.',
        id: 'Jantungku sendiri lebih keras daripada jantung si kucing.',
      },
    ],
    [
      31,
      { en: 'We planted forty seedlings', id: 'Kami menanam empat puluh bibit' },
      { en: 'Thirty-eight still stand.', id: 'Tiga puluh delapan masih tegak.' },
      2,
    ],
    [
      24,
      { en: 'The robot that fears chairs', id: 'Robot yang takut kursi' },
      { en: 'It turns around at each of them. We’ll see.', id: 'Ia berbalik di setiap kursi.' },
    ],
    [
      BUDI,
      { en: 'Welcome to our blog', id: 'Selamat datang di blog kita' },
      {
        en: 'Write about what you find, build, cook or wonder.',
        id: 'Tulislah tentang apa saja yang kalian temukan, buat, masak, atau pikirkan.',
      },
    ],
    [
      RATNA,
      { en: 'The school has a blog', id: 'Sekolah punya blog' },
      {
        en: 'Only people of the school can read it.',
        id: 'Hanya warga sekolah yang bisa membaca.',
      },
    ],
  ];

  // The first is 12 days old, the second 15 and the last, at index 13, 51. Starting at 12 keeps
  // them all behind the oldest entry written out above, which is 10 days old. A text that is a
  // single string passes as it is, without a paragraph around it; none of the lines has one now.
  return lines.map(([by, title, text, course], index) => ({
    by,
    title,
    text: typeof text === 'string' ? text : { en: `<p>${text.en}</p>`, id: `<p>${text.id}</p>` },
    course,
    daysAgo: 12 + index * 3,
  }));
}
