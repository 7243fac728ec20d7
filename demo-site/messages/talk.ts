/** Who says it (by place among those who talk), in English and in Indonesian; once when both are the same. */
export type Line = [number, string, string?];

/** Siti (0) and Made (1), who learn together. */
export const studyTalk: Line[] = [
  [0, 'Did you finish the table for biology?', 'Tabel biologinya sudah selesai?'],
  [1, 'Almost. The salinity column is missing.', 'Hampir. Tinggal kolom salinitas.'],
  [0, 'I have those numbers, wait.', 'Aku punya angkanya, sebentar.'],
  [0, 'Station 1: 28\nStation 2: 24\nStation 3: 11', 'Stasiun 1: 28\nStasiun 2: 24\nStasiun 3: 11'],
  [
    1,
    'Thanks! So x < y at all three, as he said.',
    'Makasih! Jadi x < y di ketiganya, benar kata Pak Budi.',
  ],
  [1, 'Are you coming to training on Thursday?', 'Kamis ikut latihan?'],
  [0, 'Yes, but I have to leave at five.', 'Ikut, tapi jam lima harus pulang.'],
  [1, 'Fine. I’ll bring the rackets.', 'Oke. Raketnya aku yang bawa.'],
  [0, '👍'],
  [0, 'Which chapter is the test about?', 'Ulangannya bab berapa?'],
  [
    1,
    'Four and five. Not the part about peat.',
    'Empat dan lima. Yang tentang gambut tidak masuk.',
  ],
  [0, 'Good, I never understood that one.', 'Syukurlah, bagian itu aku tidak pernah paham.'],
  [
    1,
    'It’s easier than it looks: the ground is wet all year, so the leaves don’t rot, and in the end there are metres of them. I can show you after school.',
    'Sebenarnya gampang: tanahnya basah sepanjang tahun, jadi daunnya tidak membusuk, lama-lama jadi bermeter-meter. Nanti pulang sekolah aku jelaskan.',
  ],
  [0, 'You should be the teacher', 'Kamu saja yang jadi guru'],
  [1, 'Ha! No.', 'Haha, jangan.'],
  [0, 'Is the library open on Saturday?', 'Perpustakaan buka hari Sabtu?'],
  [1, 'Until noon.', 'Sampai jam dua belas.'],
  [0, 'Shall we meet there at nine?', 'Ketemu di sana jam sembilan?'],
  [1, 'Half past nine, the bus is always late.', 'Setengah sepuluh ya, busnya selalu telat.'],
  [0, 'See you there!', 'Sampai ketemu!'],
  [1, 'I’m here. Second floor, at the window.', 'Aku sudah sampai. Lantai dua, dekat jendela.'],
  [0, 'Two more minutes', 'Dua menit lagi'],
  [0, 'Can you send me the photo of the crab?', 'Bisa kirim foto kepitingnya?'],
  [1, 'It’s in the course, under “Field trip”.', 'Ada di kelas, di bagian “Studi lapangan”.'],
  [0, 'Found it. What a face.', 'Ketemu. Mukanya lucu.'],
  [1, 'Scylla serrata. He bit Galih.', 'Scylla serrata. Galih digigit.'],
  [0, 'Is he all right?', 'Dia tidak apa-apa?'],
  [1, 'The crab? Yes.', 'Kepitingnya? Baik.'],
  [0, '😂'],
  [1, 'My mother made too much rendang again.', 'Ibuku masak rendang kebanyakan lagi.'],
  [0, 'I’m on my way.', 'Aku berangkat sekarang.'],
  [1, 'How did the chemistry test go?', 'Ulangan kimianya gimana?'],
  [
    0,
    'Better than the last one. Question 4 was strange.',
    'Lebih baik dari yang kemarin. Nomor 4 aneh.',
  ],
  [
    1,
    'Everybody says so. He’ll probably leave it out.',
    'Semua bilang begitu. Mungkin tidak dihitung.',
  ],
  [0, 'I hope so!', 'Semoga!'],
  [1, 'Do we need the field book tomorrow?', 'Besok bawa buku lapangan?'],
  [0, 'Yes, and something to measure with.', 'Bawa, sama alat ukur juga.'],
];

/** A teacher or friends (1 and on) with the class. */
export const groupTalk: Line[] = [
  [
    0,
    'Good afternoon, everybody. The bus leaves at 6.30 on Friday.',
    'Selamat siang semuanya. Jumat bus berangkat pukul 06.30.',
  ],
  [1, 'From the school gate?', 'Dari gerbang sekolah, Pak?'],
  [
    0,
    'From the gate, yes. Please bring closed shoes and two litres of water.',
    'Dari gerbang. Bawa sepatu tertutup dan dua liter air.',
  ],
  [2, 'Can we bring cameras?', 'Boleh bawa kamera?'],
  [3, 'I can lend one to somebody.', 'Aku bisa pinjamkan satu.'],
  [4, 'Me please!', 'Aku dong!'],
  [
    0,
    'Cameras are welcome. Leave the drones at home, they frighten the birds.',
    'Kamera boleh. Drone ditinggal saja, burungnya takut.',
  ],
  [
    1,
    'Who shares a table with me for the report?',
    'Siapa yang mau satu kelompok laporan sama aku?',
  ],
  [2, 'I will.', 'Aku mau.'],
  [
    0,
    'Groups of four, please. Write your names in the list until Wednesday.',
    'Satu kelompok empat orang. Tulis nama di daftar paling lambat Rabu.',
  ],
  [3, 'Done.', 'Sudah, Pak.'],
];

/** Siti (0) with one other person (1). The first one is with her teacher. */
export const smallTalk: Line[][] = [
  [
    [
      0,
      'Good evening, Pak Budi. May I hand in the report on Monday?',
      'Selamat malam, Pak Budi. Boleh laporannya saya kumpulkan hari Senin?',
    ],
    [1, 'Good evening, Siti. Monday is fine.', 'Malam, Siti. Senin boleh.'],
    [0, 'Thank you very much!', 'Terima kasih banyak, Pak!'],
    [1, 'Don’t forget the drawing of the roots.', 'Jangan lupa gambar akarnya.'],
  ],
  [
    [1, 'Hi Siti, is this seat still free in the bus?', 'Hai Siti, kursi di bus masih kosong?'],
    [0, 'Yes, come sit with us.', 'Masih, duduk sama kami saja.'],
    [1, 'Great, thanks.', 'Asyik, makasih.'],
  ],
  [
    [0, 'Did you take my pencil case by accident?', 'Tempat pensilku terbawa kamu tidak?'],
    [1, 'The blue one? It’s here!', 'Yang biru? Ada di sini!'],
    [1, 'I’ll bring it tomorrow.', 'Besok aku bawa.'],
  ],
  [
    [0, 'Happy birthday! 🎉', 'Selamat ulang tahun! 🎉'],
    [1, 'Thank you, Siti!', 'Makasih, Siti!'],
  ],
  [
    [
      1,
      'The second half of the recording is at https://radio-nusantara.example/mangrove',
      'Bagian kedua rekamannya ada di https://radio-nusantara.example/mangrove',
    ],
    [0, 'I’ll listen to it tonight.', 'Nanti malam aku dengarkan.'],
  ],
  [
    [0, 'Are you in the choir this year?', 'Tahun ini ikut paduan suara?'],
    [1, 'No, photography. Come along on Tuesday!', 'Tidak, fotografi. Selasa ikut yuk!'],
    [0, 'Maybe I will.', 'Lihat nanti ya.'],
  ],
];
