import type { Text } from '../core/text.ts';

/** What Budi (3), Siti (4) and Made (5) have said about a picture, the oldest first, with the hours since then. */
export const pictureComments: [hoursAgo: number, userid: number, text: Text][] = [
  [
    59,
    3,
    {
      en: 'Here is the best picture of our trip to the mangroves.',
      id: 'Ini foto terbaik dari kunjungan kita ke hutan mangrove.',
    },
  ],
  [
    58.9,
    3,
    {
      en: 'Who finds the three crabs in it?',
      id: 'Siapa yang bisa menemukan tiga kepiting di dalamnya?',
    },
  ],
  [58, 4, { en: 'One sits on the root at the left!', id: 'Satu duduk di akar sebelah kiri!' }],
  [
    57.5,
    5,
    {
      en: 'And one below it, only its claws show.',
      id: 'Satu lagi di bawahnya, hanya capitnya yang kelihatan.',
    },
  ],
  [57.4, 4, { en: 'Where? I don’t see it.', id: 'Di mana? Aku tidak melihatnya.' }],
  [57.3, 5, { en: 'Zoom in. Next to the shell.', id: 'Perbesar fotonya. Di sebelah cangkang.' }],
  [57.2, 4, { en: 'Ah, now I see it 😄', id: 'Ah, sekarang kelihatan 😄' }],
  [56, 3, { en: 'Two of three. Well done!', id: 'Dua dari tiga. Bagus!' }],
  [
    36,
    5,
    {
      en: 'Is the third one the dark spot in the water?',
      id: 'Apakah yang ketiga bintik gelap di air itu?',
    },
  ],
  [35.5, 3, { en: 'No, that is a leaf.', id: 'Bukan, itu daun.' }],
  [35, 5, { en: 'A leaf with legs?', id: 'Daun berkaki?' }],
  [
    34.8,
    3,
    {
      en: 'Those are the roots of a seedling. Look how it stands in the mud.',
      id: 'Itu akar semai. Lihat bagaimana ia berdiri di lumpur.',
    },
  ],
  [34, 4, { en: 'Like those that we have planted.', id: 'Seperti yang kita tanam.' }],
  [
    33.9,
    4,
    {
      en: 'Ours have grown by 4 cm since then: 31 < 35 :)',
      id: 'Punya kita sudah tumbuh 4 cm sejak itu: 31 < 35 :)',
    },
  ],
  [
    33,
    3,
    {
      en: 'Please put that into your field notes.',
      id: 'Tolong tulis itu di catatan lapangan kalian.',
    },
  ],
  [32, 5, { en: 'Done, with a drawing.', id: 'Sudah, dengan gambar.' }],
  [
    31,
    4,
    {
      en: 'Can we use the picture for our poster?',
      id: 'Bolehkah foto ini kami pakai untuk poster?',
    },
  ],
  [
    30.5,
    3,
    { en: 'Yes, but say who took it.', id: 'Boleh, tetapi sebutkan siapa yang memotretnya.' },
  ],
  [
    12,
    5,
    {
      en: 'I found it! It hides behind the middle root.',
      id: 'Ketemu! Ia bersembunyi di balik akar tengah.',
    },
  ],
  [11.8, 4, { en: 'That one is blue?!', id: 'Yang itu biru?!' }],
  [
    11,
    3,
    {
      en: 'Right. Males change their colour when they court.',
      id: 'Benar. Pejantan berubah warna saat memikat betina.',
    },
  ],
  [10.5, 5, { en: 'Then we have all three.', id: 'Berarti ketiganya sudah lengkap.' }],
  [
    10,
    3,
    {
      en: 'The next trip is in March. Bring boots.',
      id: 'Kunjungan berikutnya bulan Maret. Bawa sepatu bot.',
    },
  ],
  [9.5, 4, { en: 'And a towel, Made.', id: 'Dan handuk, Made.' }],
  [9, 5, { en: 'Very funny.', id: 'Lucu sekali.' }],
];
