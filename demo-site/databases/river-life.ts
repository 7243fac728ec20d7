import type { Text } from '../core/text.ts';
import { printPages } from '../media/documents.ts';
import { draw } from './drawings.ts';
import type { Database, SampleEntry } from './seed.ts';

const t = (en: string, id: string) => ({ en, id });

/** Fields of all kinds, in a layout of the teacher's own. */
export const riverLifeDatabase: Database = {
  id: 1,
  module: {
    id: 1600,
    course: 11,
    section: 2,
    modname: 'data',
    instance: 1,
    groups: 'visible',
    name: t('What lives here', 'Yang hidup di sini'),
    description: t(
      '<p>Draw or photograph what you find at the river. One good look is worth more than ten names.</p>',
      '<p>Gambar atau potret yang kalian temukan di sungai. Satu pengamatan teliti lebih berharga daripada sepuluh nama.</p>',
    ),
    completion: [{ rule: 'submit', description: t('Add an entry', 'Menambahkan satu entri') }],
  },
  fields: [
    { id: 1, type: 'text', name: t('Name', 'Nama'), required: true },
    {
      id: 2,
      type: 'text',
      name: t('Latin name', 'Nama Latin'),
      description: t('If you know it', 'Kalau tahu'),
    },
    {
      id: 3,
      type: 'menu',
      name: t('Kind', 'Jenis'),
      required: true,
      options: [
        t('Plant', 'Tumbuhan'),
        t('Fish', 'Ikan'),
        t('Bird', 'Burung'),
        t('Insect', 'Serangga'),
        t('Other animal', 'Hewan lain'),
      ],
    },
    {
      id: 4,
      type: 'multimenu',
      name: t('Where', 'Di mana'),
      options: [
        t('In the water', 'Di dalam air'),
        t('On the bank', 'Di tepi'),
        t('In the air', 'Di udara'),
      ],
    },
    { id: 5, type: 'picture', name: t('Picture', 'Gambar') },
    { id: 6, type: 'textarea', name: t('What we saw', 'Yang kami lihat') },
    { id: 7, type: 'number', name: t('Length in cm', 'Panjang dalam cm') },
    { id: 8, type: 'date', name: t('Seen on', 'Terlihat pada') },
    {
      id: 9,
      type: 'checkbox',
      name: t('Came from elsewhere', 'Datang dari tempat lain'),
      description: t('People have brought it here.', 'Dibawa manusia ke sini.'),
    },
    { id: 10, type: 'latlong', name: t('Place', 'Tempat') },
    { id: 11, type: 'url', name: t('Read on', 'Baca lagi') },
    { id: 12, type: 'file', name: t('Notes', 'Catatan') },
  ],
  listtemplate: [
    '<div class="row">',
    `<div class="col-6 col-md-4 mb-3"><div class="card found">
       [[Picture]]
       <div class="card-body p-3"><strong>[[Name]]</strong><br><em>[[Latin name]]</em>
       <div class="text-muted">##approvalstatus##</div></div>##more##
     </div></div>`,
    '</div>',
  ],
  singletemplate: t(
    layout('Where', 'Length in cm', 'Seen on', 'Came from elsewhere'),
    layout('Di mana', 'Panjang dalam cm', 'Terlihat pada', 'Datang dari tempat lain'),
  ),
  csstemplate: `.found { position: relative; height: 100%; }
    .found img { display: block; width: 100%; border-radius: 0; }
    .found .more ion-button::before { content: ""; position: absolute; inset: 0; }
    .found .more { position: absolute; inset-block-end: 0; inset-inline-end: 0; }
    .facts th { font-weight: normal; }`,
  comments: true,
  approval: true,
  assessed: 1,
  scale: 1,
};

function layout(where: string, length: string, date: string, origin: string): string {
  return `<div class="card found">[[Picture]]
    <div class="card-body">
      <h2 class="card-title">[[Name]]</h2>
      <p><em>[[Latin name]]</em> <span class="badge badge-success">[[Kind]]</span></p>
      [[What we saw]]
      <table class="facts">
        <tr><th>${where}</th><td>[[Where]]<br>[[Place]]</td></tr>
        <tr><th>${length}</th><td>[[Length in cm]]</td></tr>
        <tr><th>${date}</th><td>[[Seen on]]</td></tr>
        <tr><th>${origin}</th><td>[[Came from elsewhere]]</td></tr>
      </table>
      <p>[[Read on]]</p>
      [[Notes]]
      <p class="text-muted">##user##, ##timeadded##</p>
    </div></div>`;
}

type Kind = 'plant' | 'fish' | 'bird' | 'insect' | 'other';
const kinds = {
  plant: 'Plant',
  fish: 'Fish',
  bird: 'Bird',
  insect: 'Insect',
  other: 'Other animal',
};
const [water, bank, air] = ['In the water', 'On the bank', 'In the air'];

type Found = [
  name: Text,
  latin: string,
  kind: Kind,
  where: string[],
  centimetres: number,
  story: Text,
  isForeign?: true,
];

const upstream: Found[] = [
  [
    t('Water monitor', 'Biawak air'),
    'Varanus salvator',
    'other',
    [water, bank],
    180,
    t(
      'It lay on the warm pipe and let us come as near as three metres. Then it was gone, without a sound.',
      'Ia berbaring di pipa yang hangat dan membiarkan kami mendekat sampai tiga meter. Lalu hilang tanpa suara.',
    ),
  ],
  [
    t('Armoured catfish', 'Ikan sapu-sapu'),
    'Pterygoplichthys pardalis',
    'fish',
    [water],
    32,
    t('Eleven in one net, and no other fish.', 'Sebelas ekor dalam satu jaring, tanpa ikan lain.'),
    true,
  ],
  [
    t('Snakehead', 'Ikan gabus'),
    'Channa striata',
    'fish',
    [water],
    40,
    t('It guards its young: a red cloud below it.', 'Ia menjaga anaknya: awan merah di bawahnya.'),
  ],
  [
    t('Nile tilapia', 'Ikan nila'),
    'Oreochromis niloticus',
    'fish',
    [water],
    22,
    t(
      'Mr Slamet has a pond beside the river. After the flood, the pond was empty.',
      'Pak Slamet punya kolam di tepi sungai. Sesudah banjir, kolamnya kosong.',
    ),
    true,
  ],
  [
    t('Giant prawn', 'Udang galah'),
    'Macrobrachium rosenbergii',
    'other',
    [water],
    24,
    t(
      'Its blue claws are longer than the rest of it.',
      'Capit birunya lebih panjang daripada badannya.',
    ),
  ],
  [
    t('Golden apple snail', 'Keong mas'),
    'Pomacea canaliculata',
    'other',
    [water, bank],
    6,
    t('The pink things on the reeds are its eggs.', 'Benda merah muda di gelagah itu telurnya.'),
    true,
  ],
  [
    t('Scarlet skimmer', 'Capung merah'),
    'Crocothemis servilia',
    'insect',
    [air],
    4.5,
    t(
      'It always comes back to the same stick. We counted: nine times.',
      'Ia selalu kembali ke ranting yang sama. Kami hitung: sembilan kali.',
    ),
  ],
  [
    t('Water strider', 'Anggang-anggang'),
    'Gerris',
    'insect',
    [water],
    1.2,
    t(
      'It walks on the water. A drop of soap, and it sinks: we took it out again.',
      'Ia berjalan di atas air. Dengan setetes sabun ia tenggelam: kami angkat lagi.',
    ),
  ],
  [
    t('Common kingfisher', 'Raja udang erasia'),
    'Alcedo atthis',
    'bird',
    [bank, air],
    17,
    t('A blue line, and a whistle.', 'Segaris biru, dan siulan.'),
  ],
  [
    t('Little egret', 'Kuntul kecil'),
    'Egretta garzetta',
    'bird',
    [water, bank],
    60,
    t(
      'It shakes one foot in the mud, and eats what runs away.',
      'Ia menggoyang satu kaki di lumpur dan memakan yang lari.',
    ),
  ],
  [
    t('Black-crowned night heron', 'Kowak-malam abu'),
    'Nycticorax nycticorax',
    'bird',
    [bank],
    58,
    t('They come when the lamps go on.', 'Mereka datang waktu lampu menyala.'),
  ],
  [
    t('Pacific swallow', 'Layang-layang batu'),
    'Hirundo tahitica',
    'bird',
    [air],
    13,
    t(
      'Four nests under the bridge, all made of river mud.',
      'Empat sarang di bawah jembatan, semuanya dari lumpur sungai.',
    ),
  ],
  [
    t('Sooty-headed bulbul', 'Cucak kutilang'),
    'Pycnonotus aurigaster',
    'bird',
    [bank, air],
    20,
    t('It sings before the first call to prayer.', 'Ia berkicau sebelum azan subuh.'),
  ],
  [
    t('Common toad', 'Bangkong kolong'),
    'Duttaphrynus melanostictus',
    'other',
    [bank],
    8,
    t('It sat under the tap, as every evening.', 'Ia duduk di bawah keran, seperti setiap malam.'),
  ],
  [
    t('Paddy frog', 'Katak tegalan'),
    'Fejervarya limnocharis',
    'other',
    [water, bank],
    5,
    t(
      'After the rain we could not hear each other any more.',
      'Sesudah hujan kami tidak bisa saling mendengar lagi.',
    ),
  ],
  [
    t('Softshell turtle', 'Bulus'),
    'Amyda cartilaginea',
    'other',
    [water],
    50,
    t(
      'Only its nose came out, like a small pipe.',
      'Hanya hidungnya yang muncul, seperti pipa kecil.',
    ),
  ],
  [
    t('Water hyacinth', 'Eceng gondok'),
    'Pontederia crassipes',
    'plant',
    [water],
    40,
    t(
      'From one plant in a bucket we had seven after two weeks.',
      'Dari satu tumbuhan dalam ember menjadi tujuh setelah dua minggu.',
    ),
    true,
  ],
  [
    t('Water spinach', 'Kangkung'),
    'Ipomoea aquatica',
    'plant',
    [water, bank],
    120,
    t(
      'Grandmother says: not from here. Only from the garden.',
      'Kata nenek: jangan dari sini. Hanya dari kebun.',
    ),
  ],
  [
    t('Giant bamboo', 'Bambu betung'),
    'Dendrocalamus asper',
    'plant',
    [bank],
    1500,
    t(
      'It holds the bank where the concrete has broken.',
      'Ia menahan tepi di tempat betonnya sudah pecah.',
    ),
  ],
  [
    t('Banyan', 'Beringin'),
    'Ficus benjamina',
    'plant',
    [bank],
    1800,
    t('It takes seven of us to reach around it.', 'Perlu tujuh orang untuk memeluknya.'),
  ],
  [
    t('Loa fig', 'Loa'),
    'Ficus racemosa',
    'plant',
    [bank],
    2000,
    t(
      'The figs grow on the trunk, and the bats know it.',
      'Buahnya tumbuh di batang, dan kelelawar tahu itu.',
    ),
  ],
  [
    t('Elephant grass', 'Rumput gajah'),
    'Cenchrus purpureus',
    'plant',
    [bank],
    300,
    t(
      'Mr Ujang cuts it every morning for two cows.',
      'Pak Ujang memotongnya setiap pagi untuk dua sapi.',
    ),
    true,
  ],
  [
    t('Wild taro', 'Talas liar'),
    'Colocasia esculenta',
    'plant',
    [bank],
    90,
    t('Water runs off its leaves like beads.', 'Air menggelinding di daunnya seperti manik-manik.'),
  ],
  [
    t('Touch-me-not', 'Putri malu'),
    'Mimosa pudica',
    'plant',
    [bank],
    30,
    t(
      'After ten touches it did not answer any more.',
      'Setelah sepuluh sentuhan ia tidak menjawab lagi.',
    ),
    true,
  ],
  [
    t('Tiger mosquito', 'Nyamuk belang'),
    'Aedes albopictus',
    'insect',
    [air],
    0.5,
    t('In an old tyre: more than a hundred larvae.', 'Di ban bekas: lebih dari seratus jentik.'),
  ],
  [
    t('River crab', 'Yuyu'),
    'Parathelphusa convexa',
    'other',
    [water, bank],
    4,
    t('It lives in a hole with two doors.', 'Ia tinggal di lubang berpintu dua.'),
  ],
  [
    t('Palm civet', 'Musang luwak'),
    'Paradoxurus hermaphroditus',
    'other',
    [bank],
    50,
    t(
      'We only found what it had left on the wall: coffee beans.',
      'Kami hanya menemukan yang ditinggalkannya di tembok: biji kopi.',
    ),
  ],
  [
    t('Short-nosed fruit bat', 'Codot krawar'),
    'Cynopterus brachyotis',
    'other',
    [air],
    10,
    t(
      'It hangs in the banana leaf that it has bitten into a tent.',
      'Ia bergantung di daun pisang yang digigitnya menjadi tenda.',
    ),
  ],
  [
    t('Small-clawed otter', 'Sero ambrang'),
    'Aonyx cinereus',
    'other',
    [water],
    45,
    t('Nobody believes us. But there were four!', 'Tidak ada yang percaya. Tapi ada empat ekor!'),
  ],
  [
    t('Mayfly', 'Lalat capung'),
    'Ephemeroptera',
    'insect',
    [water, air],
    1.5,
    t('On the lamp post, all in one night.', 'Di tiang lampu, semuanya dalam satu malam.'),
  ],
];

const downstream: Found[] = [
  [
    t('Mud crab', 'Kepiting bakau'),
    'Scylla serrata',
    'other',
    [water],
    16,
    t('It costs more than our lunch for a week.', 'Harganya lebih dari makan siang kami seminggu.'),
  ],
  [
    t('Milkfish', 'Bandeng'),
    'Chanos chanos',
    'fish',
    [water],
    35,
    t(
      'In the ponds behind the harbour, where the river is salty already.',
      'Di tambak di belakang pelabuhan, tempat airnya sudah asin.',
    ),
  ],
  [
    t('Nipa palm', 'Nipah'),
    'Nypa fruticans',
    'plant',
    [water, bank],
    600,
    t('The boats were roofed with it once.', 'Dulu atap perahu dibuat darinya.'),
  ],
];

const OTTER = 28;
const MAYFLY = 29;

function entryOf(found: Found, index: number, group: number): SampleEntry {
  const [name, latin, kind, where, centimetres, story, isForeign] = found;
  const isFirst = group === 3 && !index;
  const firstStudent = group === 3 ? 20 : 30;
  const says = (text: Text) => (typeof text === 'string' ? text : text.en);

  return {
    // The otter is the student's own.
    by: group === 3 && index === OTTER ? 4 : firstStudent + (index % 10),
    group,
    days: 2 + index,
    unapproved: group === 3 && (index === OTTER || index === MAYFLY),
    values: {
      1: name,
      2: latin,
      3: kinds[kind],
      4: where,
      5: name,
      6: t(`<p>${says(story)}</p>`, `<p>${typeof story === 'string' ? story : story.id}</p>`),
      7: String(centimetres),
      9: isForeign ? '1' : '',
      10: { latitude: String(-6.6 + index * 0.012).slice(0, 7), longitude: '106.8' },
      11: isFirst
        ? { url: 'https://www.iucnredlist.org', text: 'IUCN Red List' }
        : { url: '', text: '' },
    },
    files: {
      ...(index % 5 !== 4 && {
        5: {
          filename: `${says(name).toLowerCase().replaceAll(' ', '-')}.svg`,
          content: draw(kind, index),
        },
      }),
      ...(isFirst && {
        12: {
          filename: 'notes.pdf',
          content: printPages([
            'Water monitor\n\n09:10 on the pipe\n09:25 in the water\n09:40 on the other bank',
          ]),
        },
      }),
    },
    ...(isFirst && {
      tags: ['ciliwung', 'hewan'],
      ratings: { 3: 5, 5: 4, 21: 5 },
      comments: [
        { by: 5, text: t('We have a bigger one downstream.', 'Di hilir ada yang lebih besar.') },
        { by: 3, text: t('Bring a ruler, then.', 'Kalau begitu, bawa penggaris.') },
      ],
    }),
  };
}

export const riverLife: SampleEntry[] = [
  ...upstream.map((found, index) => entryOf(found, index, 3)),
  ...downstream.map((found, index) => entryOf(found, index, 4)),
];
