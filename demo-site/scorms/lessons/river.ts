import type { Lesson } from './zip.ts';

/** Three parts, each with a question at its end, and a page of words. */
export const river: Lesson = {
  parts: [
    {
      title: { en: 'Where it begins', id: 'Di mana mulainya' },
      steps: [
        {
          title: { en: 'A spring at Mount Pangrango', id: 'Mata air di Gunung Pangrango' },
          text: {
            en: 'At 2,900 metres, rain seeps into moss and old ash. Further down it comes out again, cold and so clear that you can count the stones.',
            id: 'Di ketinggian 2.900 meter, hujan meresap ke dalam lumut dan abu tua. Lebih ke bawah air itu muncul lagi, dingin dan jernih sampai batunya bisa dihitung.',
          },
          water: '#7cc6d6',
        },
        {
          title: { en: 'Who lives here?', id: 'Siapa yang hidup di sini?' },
          text: {
            en: 'Larvae of stoneflies sit under the stones. They need much oxygen, so wherever you find them, the water is good.',
            id: 'Larva lalat batu bersembunyi di bawah batu. Mereka butuh banyak oksigen, jadi kalau ada mereka, airnya bagus.',
          },
          water: '#6bb8cc',
        },
      ],
      question: {
        text: {
          en: 'You find stonefly larvae. What does that tell you?',
          id: 'Kamu menemukan larva lalat batu. Apa artinya?',
        },
        options: [
          { en: 'The water holds much oxygen.', id: 'Airnya mengandung banyak oksigen.' },
          { en: 'The water is warm.', id: 'Airnya hangat.' },
          { en: 'Somebody feeds fish here.', id: 'Ada yang memberi makan ikan di sini.' },
        ],
      },
    },
    {
      title: { en: 'Through the city', id: 'Melewati kota' },
      steps: [
        {
          title: { en: '120 kilometres later', id: '120 kilometer kemudian' },
          text: {
            en: 'More than four million people live along the river. It brings them water, and takes away what they throw into it.',
            id: 'Lebih dari empat juta orang tinggal di sepanjang sungai. Sungai memberi mereka air, dan membawa pergi apa yang mereka buang.',
          },
          water: '#a59a6a',
        },
        {
          title: { en: 'Why does it flood?', id: 'Mengapa banjir?' },
          text: {
            en: 'Roofs and streets take in no rain. All of it comes at once, and where houses stand in the river’s bed there is no room for it.',
            id: 'Atap dan jalan tidak menyerap hujan. Semuanya datang sekaligus, dan tidak ada tempat kalau badan sungai penuh rumah.',
          },
          water: '#93875a',
        },
      ],
      question: {
        text: { en: 'What helps against floods?', id: 'Apa yang mengurangi banjir?' },
        options: [
          {
            en: 'Gardens and ponds that hold the rain back',
            id: 'Kebun dan kolam yang menahan air hujan',
          },
          { en: 'More streets', id: 'Lebih banyak jalan' },
          { en: 'Straight walls on both sides', id: 'Dinding lurus di kedua sisi' },
        ],
      },
    },
    {
      title: { en: 'Into the sea', id: 'Sampai ke laut' },
      steps: [
        {
          title: { en: 'Sweet meets salt', id: 'Tawar bertemu asin' },
          text: {
            en: 'In the bay the water slows down and lets fall what it has carried: mud in which mangroves grow, and plastic that stays for centuries.',
            id: 'Di teluk, air melambat dan menjatuhkan yang dibawanya: lumpur tempat bakau tumbuh, dan plastik yang tinggal berabad-abad.',
          },
          water: '#4f93a8',
        },
      ],
      question: {
        text: { en: 'What do mangroves do for the bay?', id: 'Apa jasa bakau bagi teluk?' },
        options: [
          { en: 'They hold the mud and break the waves.', id: 'Menahan lumpur dan memecah ombak.' },
          { en: 'They make the water salty.', id: 'Membuat air jadi asin.' },
          { en: 'Nothing, they only look nice.', id: 'Tidak ada, hanya indah dilihat.' },
        ],
      },
    },
  ],
  words: {
    title: { en: 'Words for the river', id: 'Kata-kata tentang sungai' },
    list: [
      {
        word: { en: 'spring', id: 'mata air' },
        meaning: { en: 'where water comes out of the ground', id: 'tempat air keluar dari tanah' },
      },
      {
        word: { en: 'river bed', id: 'badan sungai' },
        meaning: { en: 'the ground over which it flows', id: 'dasar tempat air mengalir' },
      },
      {
        word: { en: 'mouth', id: 'muara' },
        meaning: { en: 'where it meets the sea', id: 'tempat sungai bertemu laut' },
      },
    ],
  },
};
