import type { Text } from '../core/text.ts';

/** What somebody has written in a forum, with the answers to it. */
export interface Talk {
  by: number;
  text: Text;
  /** Set where it has a title of its own. */
  subject?: Text;
  isPrivate?: boolean;
  files?: { filename: string; text: string }[];
  /** The drawings in the text, by the names that it has for them in "@files/...". */
  pictures?: Record<string, string>;
  tags?: string[];
  replies?: Talk[];
}

export interface Topic extends Talk {
  subject: Text;
  /** 0, or absent, for all participants. */
  group?: number;
  pinned?: boolean;
  locked?: boolean;
  starredBy?: number[];
}

const post = (by: number, en: string, id: string, replies: Talk[] = []): Talk => ({
  by,
  text: { en: `<p>${en}</p>`, id: `<p>${id}</p>` },
  replies,
});
const topic = (
  by: number,
  subject: [en: string, id: string],
  text: [en: string, id: string],
  replies: Talk[] = [],
): Topic => ({
  ...post(by, ...text, replies),
  subject: { en: subject[0], id: subject[1] },
});

const [admin, budi, siti, made, maria] = [2, 3, 4, 5, 6];

/** Twelve posts, three levels deep below the first one. */
const fiddlerCrabs: Topic = {
  by: budi,
  subject: { en: 'Who has seen fiddler crabs?', id: 'Siapa yang melihat kepiting biola?' },
  text: {
    en: '<p>The males wave with one large claw, and every species has a dance of its own. Where did you see them, and at what time?</p><p><img src="@files/river-mouth.svg" alt="Three mangroves in the water" width="640" height="320"></p><p>Look between the roots.</p>',
    id: '<p>Jantannya melambaikan satu capit besar, dan setiap jenis punya tarian sendiri. Di mana kalian melihatnya, dan jam berapa?</p><p><img src="@files/river-mouth.svg" alt="Tiga pohon bakau di air" width="640" height="320"></p><p>Lihatlah di antara akarnya.</p>',
  },
  tags: ['kepiting', 'mangrove'],
  pictures: { 'river-mouth.svg': 'mangrove.svg' },
  replies: [
    {
      ...post(
        made,
        'I saw three near the jetty, just before high tide.',
        'Saya lihat tiga ekor di dekat dermaga, sebelum pasang.',
        [
          post(
            siti,
            'Red ones or blue ones? On our side there were only red ones.',
            'Merah atau biru? Di sisi kami hanya ada yang merah.',
            [
              post(
                made,
                'Two red, one blue. The blue one didn’t wave at all.',
                'Dua merah, satu biru. Yang biru sama sekali tidak melambai.',
              ),
              post(
                budi,
                'Then it was a female. They keep both claws for eating.',
                'Berarti itu betina. Kedua capitnya dipakai untuk makan.',
              ),
            ],
          ),
        ],
      ),
      tags: ['kepiting'],
    },
    {
      ...post(
        20,
        'None on Tuesday, but I counted the holes: 64 in one square metre. My table is below.',
        'Selasa tidak ada, tapi lubangnya saya hitung: 64 dalam satu meter persegi. Tabelnya di bawah.',
        [
          post(21, 'How did you mark the square?', 'Bagaimana kamu menandai kotaknya?', [
            post(20, 'Four sticks and a shoelace.', 'Empat ranting dan satu tali sepatu.'),
          ]),
          {
            ...post(
              budi,
              'Very good, Andi! Please measure once more at low tide before you show it to the others.',
              'Bagus sekali, Andi! Tolong ukur sekali lagi waktu surut sebelum ditunjukkan kepada yang lain.',
            ),
            isPrivate: true,
          },
        ],
      ),
      files: [
        {
          filename: 'crab-holes.csv',
          text: 'day;place;holes per square metre\nTuesday;jetty;64\nWednesday;jetty;58\nWednesday;tower;31\n',
        },
      ],
    },
    {
      ...post(
        maria,
        'They hide when you walk. Sit still for five minutes, then they all come out.',
        'Kalau kita berjalan, mereka sembunyi. Duduk diam lima menit, nanti semua keluar.',
        [post(siti, 'It works! Thank you.', 'Berhasil! Terima kasih.')],
      ),
    },
    post(
      30,
      'I have a film of the dance, but it is 300 MB. Where can I put it?',
      'Saya punya video tariannya, tapi 300 MB. Bisa ditaruh di mana?',
    ),
  ],
};

/** What the biology course talks about: 25 discussions. */
export const mangroveTopics: Topic[] = [
  fiddlerCrabs,
  {
    ...topic(
      made,
      ['Boat on Saturday', 'Perahu hari Sabtu'],
      [
        'There are two: one at six, one at nine. Which one?',
        'Ada dua: jam enam dan jam sembilan. Pilih yang mana?',
      ],
      [
        post(
          21,
          'Take the early one. At nine it gets too hot to count anything.',
          'Ambil yang pagi. Jam sembilan sudah terlalu panas untuk menghitung.',
        ),
        post(siti, 'Six is fine with me.', 'Jam enam boleh.'),
      ],
    ),
    starredBy: [siti],
  },
  topic(
    siti,
    ['How do you draw pneumatophores?', 'Bagaimana menggambar akar napas?'],
    ['Mine look like carrots.', 'Gambar saya jadinya seperti wortel.'],
    [
      post(
        22,
        'Start with the longest one, and leave out the mud.',
        'Mulai dari yang paling panjang, dan lumpurnya tidak usah.',
      ),
      post(
        budi,
        'Carrots the wrong way round: that is quite right.',
        'Wortel terbalik: itu sudah benar.',
      ),
    ],
  ),
  topic(
    23,
    ['Photos from the river mouth', 'Foto dari muara'],
    [
      'Put yours here, so that we can choose ten for the poster.',
      'Taruh fotomu di sini, nanti kita pilih sepuluh untuk poster.',
    ],
    [
      post(
        made,
        'Mine are blurred, but the crab is there!',
        'Punya saya buram, tapi kepitingnya ada!',
      ),
    ],
  ),
  {
    ...topic(
      budi,
      ['Please read first: how we write here', 'Baca dulu: cara menulis di sini'],
      [
        'One question for each discussion, a title that says what it is about, and a kind word never hurts.',
        'Satu pertanyaan untuk satu diskusi, judul yang jelas, dan kata yang ramah tidak pernah salah.',
      ],
    ),
    pinned: true,
  },
  {
    ...topic(
      admin,
      ['The boots have arrived', 'Sepatu bot sudah datang'],
      [
        'All sizes from 36 to 44 are in the laboratory. This is settled, so I have closed the discussion.',
        'Ukuran 36 sampai 44 ada di laboratorium. Masalahnya sudah beres, jadi diskusi ini saya tutup.',
      ],
      [post(24, 'Thank you! Mine had a hole.', 'Terima kasih! Punya saya bocor.')],
    ),
    locked: true,
  },
  topic(
    25,
    ['Do mangroves drink salt water?', 'Apakah bakau minum air asin?'],
    ['And if they do, where does the salt go?', 'Kalau iya, garamnya ke mana?'],
    [
      post(
        26,
        'Some push it out through their leaves. You can taste it.',
        'Ada yang mengeluarkannya lewat daun. Bisa dicicipi.',
      ),
    ],
  ),
  topic(
    27,
    ['Mud in my phone', 'Ponsel saya kena lumpur'],
    [
      'It still rings, but only very quietly. Any ideas?',
      'Masih berbunyi, tapi pelan sekali. Ada ide?',
    ],
    [post(28, 'A soft toothbrush, and patience.', 'Sikat gigi halus, dan sabar.')],
  ),
  topic(
    28,
    ['Which bird says “kek-kek-kek”?', 'Burung apa yang berbunyi “kek-kek-kek”?'],
    ['Small, blue, always alone.', 'Kecil, biru, selalu sendirian.'],
    [post(budi, 'A collared kingfisher.', 'Cekakak sungai.')],
  ),
  topic(
    29,
    ['The word list for the test', 'Daftar istilah untuk ulangan'],
    ['Is “detritus” part of it?', 'Apakah “detritus” termasuk?'],
    [post(budi, 'Yes. It is on page 42.', 'Ya. Ada di halaman 42.')],
  ),
  topic(
    30,
    ['Sunscreen and the water', 'Tabir surya dan air'],
    [
      'I read that some kinds harm young corals. Which ones can we use?',
      'Katanya ada yang merusak karang muda. Yang mana yang boleh dipakai?',
    ],
  ),
  topic(
    31,
    ['Lost: a green hat', 'Hilang: topi hijau'],
    ['Somewhere between the tower and the bus.', 'Di antara menara dan bus.'],
    [post(32, 'A monkey is wearing it.', 'Dipakai monyet.')],
  ),
  topic(
    32,
    ['How old is the big tree?', 'Berapa umur pohon besar itu?'],
    [
      'The one beside the tower. Can you tell without cutting it down?',
      'Yang di samping menara. Bisa diketahui tanpa ditebang?',
    ],
  ),
  topic(
    33,
    ['Who takes the water samples?', 'Siapa yang mengambil sampel air?'],
    ['We need four people who can swim.', 'Perlu empat orang yang bisa berenang.'],
    [post(34, 'I can!', 'Saya bisa!'), post(35, 'Me too.', 'Saya juga.')],
  ),
  topic(
    34,
    ['Can we eat the fruit?', 'Buahnya bisa dimakan?'],
    ['My grandmother makes flour from it.', 'Nenek saya membuat tepung darinya.'],
    [post(36, 'Please bring cake!', 'Bawa kuenya, ya!')],
  ),
  topic(
    35,
    ['A film about crabs', 'Film tentang kepiting'],
    ['It is on the school’s server until Friday.', 'Ada di server sekolah sampai Jumat.'],
  ),
  topic(
    36,
    ['The scale is broken', 'Timbangannya rusak'],
    ['It says that every snail weighs 4 kilograms.', 'Katanya setiap siput beratnya 4 kilogram.'],
    [post(budi, 'Then take the one from the kitchen.', 'Kalau begitu, pakai yang di dapur.')],
  ),
  topic(
    37,
    ['Where does the rubbish come from?', 'Sampahnya dari mana?'],
    [
      'Most of it is from upstream, so cleaning the beach is only half of the work.',
      'Sebagian besar dari hulu, jadi membersihkan pantai baru setengah pekerjaan.',
    ],
  ),
  topic(
    20,
    ['Poster: A2 or A1?', 'Poster: A2 atau A1?'],
    ['A1 costs twice as much.', 'A1 harganya dua kali lipat.'],
    [post(21, 'A2.', 'A2.')],
  ),
  topic(
    21,
    ['What do snails do at night?', 'Siput ngapain malam-malam?'],
    ['Has anybody been there after dark?', 'Ada yang pernah ke sana malam hari?'],
  ),
  topic(
    22,
    ['My table has a mistake', 'Tabel saya ada yang salah'],
    [
      'Station 3 has a salinity of 110. That is no river, that is a pickle.',
      'Salinitas stasiun 3 tertulis 110. Itu bukan sungai, itu asinan.',
    ],
    [post(made, 'It is 11.', 'Seharusnya 11.')],
  ),
  topic(
    24,
    ['Books from the library', 'Buku dari perpustakaan'],
    [
      'The one with the roots on the cover is the best.',
      'Yang sampulnya gambar akar paling bagus.',
    ],
  ),
  topic(
    26,
    ['Tide table for this month', 'Tabel pasang surut bulan ini'],
    ['Low tide is at 7:10 on Thursday.', 'Kamis surut pukul 07.10.'],
  ),
  topic(
    60,
    ['Can I join another group?', 'Boleh pindah kelompok?'],
    ['I live next to the river.', 'Rumah saya di tepi sungai.'],
    [
      post(
        budi,
        'Write to me, and we will find a way.',
        'Kirim pesan kepada saya, kita cari jalannya.',
      ),
    ],
  ),
  topic(
    61,
    ['Hello from the new one', 'Halo dari anak baru'],
    [
      'I have just moved here from Kupang. What did I miss?',
      'Saya baru pindah dari Kupang. Apa saja yang terlewat?',
    ],
    [post(siti, 'Welcome! Only the mud.', 'Selamat datang! Cuma lumpurnya.')],
  ),
];

/** People see the others' answers once they have answered. */
export const stormQuestion: Topic[] = [
  topic(
    budi,
    [
      'Why does the coast behind the mangroves stay dry?',
      'Mengapa pantai di belakang bakau tetap kering?',
    ],
    [
      'Think of the last storm, and write what you believe before you read the others.',
      'Ingat badai yang terakhir, dan tulis pendapatmu sebelum membaca yang lain.',
    ],
    [
      post(made, 'The roots make the waves small.', 'Akarnya membuat ombak jadi kecil.'),
      post(
        20,
        'There is more mud there, so the ground is higher.',
        'Lumpurnya lebih banyak, jadi tanahnya lebih tinggi.',
      ),
    ],
  ),
];

/** Each group talks for itself. */
export const groupPlans: Topic[] = [
  {
    ...topic(
      20,
      ['Rhizophora: who brings what', 'Rhizophora: siapa membawa apa'],
      ['I have the rope.', 'Saya bawa tali.'],
      [post(siti, 'Jars and a net.', 'Toples dan jaring.')],
    ),
    group: 1,
  },
  {
    ...topic(
      28,
      ['Avicennia: meeting at six', 'Avicennia: kumpul jam enam'],
      ['At the gate, please be on time.', 'Di gerbang, tolong tepat waktu.'],
      [post(made, 'I will be there.', 'Saya datang.')],
    ),
    group: 2,
  },
  topic(
    budi,
    ['For both groups', 'Untuk kedua kelompok'],
    [
      'You need a plan by Friday, one page is enough.',
      'Rencananya paling lambat Jumat, cukup satu halaman.',
    ],
  ),
];

const birds: [en: string, id: string][] = [
  ['a little egret', 'kuntul kecil'],
  ['two kingfishers', 'dua cekakak'],
  ['a heron with a fish', 'cangak yang membawa ikan'],
  ['five cormorants on one branch', 'lima pecuk di satu dahan'],
  ['a milky stork', 'bangau bluwok'],
  ['something brown that flew away', 'burung cokelat yang langsung terbang'],
];
const places: [en: string, id: string][] = [
  ['at the jetty', 'di dermaga'],
  ['from the tower', 'dari menara'],
  ['behind the school', 'di belakang sekolah'],
  ['above the boat', 'di atas perahu'],
  ['in the top of the big tree', 'di puncak pohon besar'],
];

/** The groups read what the others count. The first discussion has 200 posts. */
export const counts: Topic[] = [
  topic(
    budi,
    ['Every bird we see this month', 'Semua burung yang kita lihat bulan ini'],
    ['One line for each: what, where and when.', 'Satu baris saja: apa, di mana, dan kapan.'],
    Array.from({ length: 199 }, (_, index) => {
      const [bird, place] = [birds[index % birds.length], places[index % places.length]];
      const time = `${6 + (index % 11)}:${10 + (index % 50)}`;
      return post(
        20 + (index % 18),
        `I saw ${bird[0]} ${place[0]} at ${time}.`,
        `Pukul ${time} saya melihat ${bird[1]} ${place[1]}.`,
      );
    }),
  ),
  {
    ...topic(
      21,
      ['Rhizophora: 212 snails', 'Rhizophora: 212 siput'],
      ['On ten square metres.', 'Di sepuluh meter persegi.'],
    ),
    group: 1,
  },
  {
    ...topic(
      29,
      ['Avicennia: 187 snails', 'Avicennia: 187 siput'],
      ['One of them bit.', 'Satu di antaranya menggigit.'],
    ),
    group: 2,
  },
];

/** One discussion is the whole forum. */
export const oneSentence: Topic[] = [
  topic(
    budi,
    ['The best sentence of your report', 'Kalimat terbaik dari laporanmu'],
    ['Copy one sentence that you are proud of.', 'Salin satu kalimat yang kamu banggakan.'],
    [
      post(
        20,
        '“The ice man had no ice, but plenty of time.”',
        '“Tukang es tidak punya es, tapi punya banyak waktu.”',
      ),
      post(
        siti,
        '“At five the market belongs to the cats.”',
        '“Pukul lima, pasar milik para kucing.”',
      ),
    ],
  ),
];

/** Everybody may start one. Siti hasn't yet. */
export const introductions: Topic[] = [
  topic(
    made,
    ['Made', 'Made'],
    ['I write best when it rains.', 'Saya paling lancar menulis saat hujan.'],
    [post(siti, 'Then it is your month.', 'Berarti ini bulanmu.')],
  ),
  topic(21, ['Ayu', 'Ayu'], ['I keep a diary about buses.', 'Saya punya buku harian tentang bus.']),
];

export const fieldDiary: Topic[] = [
  topic(
    budi,
    ['Listening at the bus stop', 'Mendengarkan di halte'],
    [
      'Ten minutes, no phone. You will be surprised how much people say.',
      'Sepuluh menit tanpa ponsel. Kalian akan kaget betapa banyak yang diucapkan orang.',
    ],
  ),
  topic(
    22,
    ['My street at noon', 'Jalan depan rumah siang hari'],
    ['Three people, one goat, no wind.', 'Tiga orang, satu kambing, tidak ada angin.'],
  ),
];

/** Nobody can write there any more. */
export const tripVotes: Topic[] = [
  topic(
    budi,
    ['Where do we go to observe?', 'Kita mengamati di mana?'],
    [
      'The market or the station? I need to know by last week.',
      'Pasar atau stasiun? Saya perlu jawabannya minggu lalu.',
    ],
    [
      post(made, 'The market!', 'Pasar!'),
      post(siti, 'The station, it has a roof.', 'Stasiun, ada atapnya.'),
    ],
  ),
];

/** What the school tells everybody. */
export const schoolNews: Topic[] = [
  topic(
    admin,
    [
      'A blue water bottle and three left shoes wait in the office',
      'Satu botol minum biru dan tiga sepatu kiri menunggu di tata usaha',
    ],
    [
      'Until the end of the month. After that the drama club gets them.',
      'Sampai akhir bulan. Setelah itu untuk klub teater.',
    ],
  ),
  topic(
    admin,
    ['No lessons on Friday', 'Jumat libur'],
    [
      'The teachers have a course. The library is open from eight to twelve.',
      'Guru-guru ikut pelatihan. Perpustakaan buka pukul delapan sampai dua belas.',
    ],
  ),
];
