import { printPages } from '../media/documents.ts';
import type { Module } from '../courses/seed.ts';
import type { Glossary, SampleEntry } from './seed.ts';

const t = (en: string, id: string) => ({ en, id });

export const riverGlossary: Glossary = {
  id: 1,
  module: {
    id: 1500,
    course: 11,
    section: 2,
    modname: 'glossary',
    instance: 1,
    name: t('Words of the river', 'Kata-kata sungai'),
    description: t(
      '<p>Each of you explains two words, in a way that your little sister would understand.</p>',
      '<p>Jelaskan dua kata, supaya adikmu pun mengerti.</p>',
    ),
    completion: [{ rule: 'submit', description: t('Add an entry', 'Menambahkan satu entri') }],
  },
  categories: [
    { id: 1, name: t('What lives here', 'Yang hidup di sini') },
    { id: 2, name: t('Water and people', 'Air dan manusia') },
  ],
  canadd: true,
  needsApproval: true,
  allowcomments: true,
  maxattachments: 2,
  assessed: 1,
  scale: 1,
};

/** A text in which the site has linked the words of the glossary. */
export const riverPage: Module = {
  id: 1510,
  course: 11,
  section: 1,
  modname: 'page',
  instance: 1510,
  name: t('From the spring to the sea', 'Dari mata air ke laut'),
  files: [
    {
      filename: 'index.html',
      text: t(
        '<p>The Ciliwung rises on Mount Pangrango. Up there you can drink from it, and larvae of the <a class="glossary autolink concept" title="Words of the river: Mayfly" href="@site/mod/glossary/showentry.php?eid=4&amp;displayformat=dictionary">mayfly</a> live under its stones. After 120 kilometres it reaches the <a class="glossary autolink concept" title="Words of the river: Floodgate" href="@site/mod/glossary/showentry.php?eid=11&amp;displayformat=dictionary">floodgate</a> of Manggarai, brown and slow.</p>',
        '<p>Ciliwung berhulu di Gunung Pangrango. Di sana airnya bisa diminum, dan larva <a class="glossary autolink concept" title="Kata-kata sungai: Lalat capung" href="@site/mod/glossary/showentry.php?eid=4&amp;displayformat=dictionary">lalat capung</a> hidup di bawah batunya. Setelah 120 kilometer, ia sampai di <a class="glossary autolink concept" title="Kata-kata sungai: Pintu air" href="@site/mod/glossary/showentry.php?eid=11&amp;displayformat=dictionary">pintu air</a> Manggarai, cokelat dan lambat.</p>',
      ),
    },
  ],
};

const discInstructions = [
  'A disc to see how clear the water is\n\n1. Cut a disc of 20 cm from an old bucket.\n2. Paint two quarters black and two white.\n3. Tie a rope to it, with a knot every 10 cm.\n4. Let it down until you can’t see it any more, and count the knots.',
];

export const riverWords: SampleEntry[] = [
  {
    category: 1,
    by: 3,
    days: 40,
    word: t('Water monitor', 'Biawak air'),
    means: t(
      '<p>A lizard as long as you are tall. It swims well, climbs well, and eats what others leave.</p>',
      '<p>Kadal sepanjang tinggi badanmu. Pandai berenang dan memanjat, dan memakan yang ditinggalkan hewan lain.</p>',
    ),
    also: ['Varanus salvator'],
    tags: ['ciliwung', 'hewan'],
    ratings: { 5: 5, 20: 4, 30: 5 },
    comments: [
      {
        by: 5,
        text: t(
          'There is one under the bridge, near the school!',
          'Ada satu di bawah jembatan dekat sekolah!',
        ),
      },
      { by: 20, text: t('It is afraid of us, too.', 'Dia juga takut sama kita.') },
    ],
  },
  {
    category: 1,
    by: 5,
    days: 21,
    word: t('Dragonfly', 'Capung'),
    means: t(
      '<p><img src="@pictures/dragonfly.svg" alt="A dragonfly between reeds" width="640" height="320"></p><p>As a child it lives in the water, for up to five years. It flies for only a few weeks.</p>',
      '<p><img src="@pictures/dragonfly.svg" alt="Seekor capung di antara gelagah" width="640" height="320"></p><p>Waktu kecil ia hidup di air, sampai lima tahun. Ia terbang hanya beberapa minggu.</p>',
    ),
    tags: ['hewan'],
    ratings: { 3: 5, 4: 4 },
  },
  {
    category: 1,
    by: 20,
    days: 20,
    word: t('Kingfisher', 'Raja udang'),
    means: t(
      '<p>Blue and orange. It sits still for an hour, and fishes in a second.</p>',
      '<p>Biru dan jingga. Sejam ia duduk diam, sedetik ia menangkap ikan.</p>',
    ),
  },
  {
    category: 1,
    by: 30,
    days: 18,
    word: t('Mayfly', 'Lalat capung'),
    means: t(
      '<p>Its larvae live only in <b>clean</b> water. Where you find them, you may swim.</p>',
      '<p>Larvanya hanya hidup di air <b>bersih</b>. Di mana ada larvanya, di situ kamu boleh berenang.</p>',
    ),
    also: ['Ephemeroptera'],
    ratings: { 3: 4 },
  },
  {
    category: 1,
    by: 31,
    days: 17,
    word: t('Armoured catfish', 'Ikan sapu-sapu'),
    means: t(
      '<p>It came from South America in aquariums. Now it is in every net, and hardly anything else is.</p>',
      '<p>Datang dari Amerika Selatan di dalam akuarium. Kini ada di setiap jaring, dan hampir tidak ada yang lain.</p>',
    ),
    also: ['Pleco'],
  },
  {
    category: 1,
    by: 32,
    days: 12,
    word: t('Water hyacinth', 'Eceng gondok'),
    means: t(
      '<p>A floating plant with violet flowers. It doubles within two weeks, and takes the light from all below.</p>',
      '<p>Tumbuhan terapung berbunga ungu. Jumlahnya berlipat dua dalam dua minggu dan mengambil cahaya dari semua yang di bawahnya.</p>',
    ),
  },
  {
    category: 2,
    by: 3,
    days: 40,
    word: t('Discharge', 'Debit air'),
    means: t(
      '<p>How much water passes in a second. In August a bathtub full, in February a swimming pool.</p>',
      '<p>Berapa banyak air yang lewat dalam sedetik. Bulan Agustus sebak mandi, bulan Februari sekolam renang.</p>',
    ),
    also: ['Débit'],
  },
  {
    category: 2,
    by: 3,
    days: 40,
    word: t('Catchment', 'Daerah aliran sungai'),
    means: t(
      '<p>All the land whose rain ends in our river. You live in it, too.</p>',
      '<p>Semua tanah yang air hujannya berakhir di sungai kita. Kamu juga tinggal di dalamnya.</p>',
    ),
    also: ['DAS'],
  },
  {
    category: 2,
    by: 21,
    days: 15,
    word: t('Turbidity', 'Kekeruhan'),
    means: t(
      '<p><img src="@pictures/secchi.svg" alt="A black and white disc on a rope, under water" width="640" height="320"></p><p>How cloudy the water is. We measure it with a disc that we have built ourselves.</p>',
      '<p><img src="@pictures/secchi.svg" alt="Cakram hitam putih pada tali, di dalam air" width="640" height="320"></p><p>Seberapa keruh airnya. Kami mengukurnya dengan cakram buatan sendiri.</p>',
    ),
    files: [{ filename: 'build-a-disc.pdf', content: printPages(discInstructions) }],
    ratings: { 3: 5, 5: 5 },
  },
  {
    category: 2,
    by: 22,
    days: 14,
    word: t('Tributary', 'Anak sungai'),
    means: t(
      '<p>A smaller river that ends in a larger one. The Ciliwung has more than twenty.</p>',
      '<p>Sungai kecil yang bermuara di sungai yang lebih besar. Ciliwung punya lebih dari dua puluh.</p>',
    ),
  },
  {
    category: 2,
    by: 33,
    days: 10,
    word: t('Floodgate', 'Pintu air'),
    means: t(
      '<p>A door for the river. The keeper at Manggarai looks at the water every hour, also at night.</p>',
      '<p>Pintu untuk sungai. Penjaga di Manggarai melihat air setiap jam, juga malam hari.</p>',
    ),
    tags: ['ciliwung'],
  },
  {
    category: 2,
    by: 34,
    days: 9,
    word: t('Sediment', 'Sedimen'),
    means: t(
      '<p>Sand and mud that the river carries, and lets fall where it is tired.</p>',
      '<p>Pasir dan lumpur yang dibawa sungai, lalu dijatuhkan di tempat ia lelah.</p>',
    ),
  },
  {
    by: 35,
    days: 6,
    word: t('pH', 'pH'),
    means: t(
      '<p>A number for how sour something is. Lemon juice has 2, soap 10, our river 7.</p>',
      '<p>Angka untuk rasa asam. Air jeruk nipis 2, sabun 10, sungai kita 7.</p>',
    ),
  },
  {
    category: 2,
    by: 23,
    days: 3,
    word: t('Raft', 'Rakit'),
    means: t(
      '<p>Bamboo, tied together. Until 1980, all the bamboo of Jakarta came down the river by itself.</p>',
      '<p>Bambu yang diikat bersama. Sampai tahun 1980, semua bambu untuk Jakarta datang sendiri lewat sungai.</p>',
    ),
  },
  {
    category: 2,
    by: 4,
    days: 1,
    word: t('Microplastic', 'Mikroplastik'),
    means: t(
      '<p>Plastic bags don’t go away. They only become so small that fish eat them.</p>',
      '<p>Kantong plastik tidak hilang. Ia hanya menjadi sekecil makanan ikan.</p>',
    ),
    unapproved: true,
  },
];
