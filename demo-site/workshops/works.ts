import type { Text } from '../core/text.ts';

/** What students hand in, by workshop. Those who come later take up the same ideas. */
export interface Work {
  title: Text;
  content: Text;
}

const work = (en: [string, string], id: [string, string]): Work => ({
  title: { en: en[0], id: id[0] },
  content: { en: `<p>${en[1]}</p>`, id: `<p>${id[1]}</p>` },
});

const posters: Work[] = [
  work(
    [
      'Count the bottles',
      'A net full of bottles, drawn as big as a whale. Below it stands how many we counted under the bridge in one hour: 214.',
    ],
    [
      'Hitung botolnya',
      'Sebuah jaring penuh botol, digambar sebesar paus. Di bawahnya tertulis berapa yang kami hitung di bawah jembatan dalam satu jam: 214.',
    ],
  ),
  work(
    [
      'The river has a memory',
      'Six marks on a wall show how high the water stood: 1996, 2002, 2007, 2013, 2020, 2025. The last mark is you.',
    ],
    [
      'Sungai punya ingatan',
      'Enam garis di tembok menunjukkan tinggi air: 1996, 2002, 2007, 2013, 2020, 2025. Garis terakhir adalah kamu.',
    ],
  ),
  work(
    [
      'Who drinks this?',
      'Three glasses of river water: from the spring, from Bogor and from Manggarai. Only one question below them.',
    ],
    [
      'Siapa yang minum ini?',
      'Tiga gelas air sungai: dari mata air, dari Bogor, dan dari Manggarai. Di bawahnya hanya satu pertanyaan.',
    ],
  ),
  work(
    [
      'The monitor’s living room',
      'A water monitor sits on an old sofa in the river, and looks at us. “Would you mind taking it home again?”',
    ],
    [
      'Ruang tamu biawak',
      'Seekor biawak duduk di sofa tua di sungai dan memandang kita. “Boleh dibawa pulang lagi?”',
    ],
  ),
  work(
    [
      'Seven steps to clean water',
      'A comic: where our washing water goes, and what a garden of reeds does with it.',
    ],
    [
      'Tujuh langkah ke air bersih',
      'Sebuah komik: ke mana air cucian kita pergi, dan apa yang dilakukan kebun alang-alang dengannya.',
    ],
  ),
];

const signs: Work[] = [
  work(
    [
      'The fig tree at the bend',
      'This tree is older than your grandmother. Eleven kinds of birds eat its figs. Listen before you walk on.',
    ],
    [
      'Pohon ara di tikungan',
      'Pohon ini lebih tua dari nenekmu. Sebelas jenis burung makan buahnya. Dengarkan dulu sebelum berjalan lagi.',
    ],
  ),
  work(
    ['Here the kingfisher waits', 'Stand still for two minutes. Look at the lowest branch.'],
    ['Di sini raja udang menunggu', 'Diamlah dua menit. Lihat dahan yang paling rendah.'],
  ),
  work(
    [
      'Where the water comes from',
      'What rains on Mount Pangrango in the morning flows past you tonight.',
    ],
    [
      'Dari mana air ini',
      'Hujan di Gunung Pangrango pagi ini akan melewati tempat ini nanti malam.',
    ],
  ),
];

const haiku: Work[] = [
  work(
    ['Morning', 'Fog on the water.<br>A boat that nobody steers<br>finds the other bank.'],
    ['Pagi', 'Kabut di air.<br>Perahu tanpa pendayung<br>sampai di seberang.'],
  ),
  work(
    [
      'After the flood',
      'Mud on every step.<br>My sister’s left shoe sails home<br>without her right one.',
    ],
    ['Setelah banjir', 'Lumpur di tangga.<br>Sepatu kiri adikku<br>pulang sendirian.'],
  ),
  work(
    [
      'Under the bridge',
      'Trucks thunder above.<br>The heron doesn’t look up.<br>It has seen a fish.',
    ],
    ['Di bawah jembatan', 'Truk bergemuruh.<br>Kuntul tidak mendongak.<br>Ia lihat ikan.'],
  ),
  work(
    ['Plastic', 'A blue bag floats by,<br>fills with wind, and for a breath<br>it is a jellyfish.'],
    ['Plastik', 'Kantong biru lewat,<br>terisi angin, sekejap<br>jadi ubur-ubur.'],
  ),
];

const notes: Work[] = [
  work(
    [
      'Tuesday, 6:40, at the weir',
      'Water brown, 26 °C, no wind. Two people with nets. Three kinds of snails on the wall, and one eel.',
    ],
    [
      'Selasa, 06.40, di bendung',
      'Air cokelat, 26 °C, tidak ada angin. Dua orang membawa jaring. Tiga jenis siput di tembok, dan seekor belut.',
    ],
  ),
  work(
    [
      'Saturday, after the rain',
      'The disc disappears at 20 cm. On Tuesday it was 55. The smell comes from the left bank.',
    ],
    ['Sabtu, setelah hujan', 'Cakram hilang pada 20 cm. Hari Selasa 55. Baunya dari tepi kiri.'],
  ),
  work(
    [
      'An hour with the mayflies',
      'I turned 30 stones. Under 4 of them there were larvae, all above the second bridge.',
    ],
    [
      'Satu jam bersama lalat capung',
      'Saya membalik 30 batu. Di bawah 4 batu ada larva, semuanya di hulu jembatan kedua.',
    ],
  ),
];

const letters: Work[] = [
  work(
    [
      'Three bins for the market',
      'Dear Mrs. Mayor, the market throws its baskets into the river since the next bin is 400 metres away. We have measured it. Three bins would do.',
    ],
    [
      'Tiga tempat sampah untuk pasar',
      'Yth. Ibu Wali Kota, pasar membuang keranjangnya ke sungai karena tempat sampah terdekat 400 meter jauhnya. Kami sudah mengukurnya. Tiga saja cukup.',
    ],
  ),
  work(
    [
      'Let us name the path',
      'Dear Mrs. Mayor, the path along the river has no name, so no map shows it. We have collected twelve, and would like to vote.',
    ],
    [
      'Izinkan kami menamai jalannya',
      'Yth. Ibu Wali Kota, jalan di tepi sungai belum bernama, jadi tidak ada di peta. Kami sudah mengumpulkan dua belas nama dan ingin memilih.',
    ],
  ),
  work(
    [
      'A lamp for the footbridge',
      'Dear Mrs. Mayor, forty of us cross the footbridge before sunrise. It has one lamp, and that one is broken.',
    ],
    [
      'Lampu untuk jembatan',
      'Yth. Ibu Wali Kota, empat puluh dari kami melewati jembatan sebelum matahari terbit. Lampunya satu, dan itu rusak.',
    ],
  ),
];

export const works: Record<number, Work[]> = {
  1: posters,
  2: signs,
  3: haiku,
  4: posters,
  5: notes,
  6: letters,
};

/** For the odd workshops. */
export const otherWorks = notes;

/** What reviewers write, the more friendly the better they found it. */
export const remarks: Text[] = [
  {
    en: 'I had to read it twice to see what you mean.',
    id: 'Saya harus membaca dua kali untuk paham maksudnya.',
  },
  {
    en: 'A good idea. Say it with fewer words.',
    id: 'Idenya bagus. Coba dengan lebih sedikit kata.',
  },
  { en: 'I could see it before me!', id: 'Saya bisa membayangkannya!' },
];
