/*
 * Holds the lessons of the demo site, the course modules that lead to them, and the retakes that
 * exist from the start. Lessons are written with pages under names; rulesOf turns them into rules
 * with ids, and seedRetakes goes through those rules to change names and places into ids. A module
 * and its lesson belong together by the lesson's id alone. Whatever depends on the clock is a
 * function of the start time, so the data keeps its distance from the day the site is started.
 */
import type { AddonModLessonGiven } from '../../src/activities/lesson/lesson-rules.contract.ts';
import { dueIn, onEarlierDay } from '../core/school-time.ts';
import { say, type Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { button, right, rulesOf, wrong, type Lesson, type Retake } from './records.ts';

const t = (en: string, id: string): Text => ({ en, id });
/**
 * The course and section of a module, unless its own settings name others.
 */
const RIVER = 11;
const LEARN = 1;
/**
 * Shared by all modules below as their completion rule, so a change here reaches each of them.
 */
const finish = [{ rule: 'submit', description: t('Get to the end', 'Sampai ke akhir') }];

/** The way of a drop of rain, with everything that lessons can do. */
const journey: Lesson = {
  id: 1,
  ...{ review: true, canreview: true, maxattempts: 3, minquestions: 3 },
  ...{ progressbar: true, ongoing: true, displaymenu: true },
  slideshow: [800, 560],
  media: { filename: 'river.wav', notes: [392, 440, 523, 440, 392, 330, 392, 262] },
  nextModule: 1301,
  pages: {
    cloud: {
      type: 'content',
      title: t('In the cloud', 'Di awan'),
      text: t(
        '<p>You are a drop of rain above Mount Pangrango. The sea is 120 kilometres away. How do you get there?</p>',
        '<p>Kamu setetes hujan di atas Gunung Pangrango. Laut berjarak 120 kilometer. Bagaimana kamu sampai ke sana?</p>',
      ),
      answers: [
        button(t('Fall, and follow the river', 'Jatuh, lalu ikuti sungai')),
        button(t('Stay in the cloud a little', 'Tetap di awan sebentar'), 'same'),
        button(t('Let the wind carry me to the sea', 'Terbawa angin sampai ke laut'), 'end'),
        button(t('Come back another day', 'Kembali lain hari'), 'out'),
      ],
    },
    spring: {
      type: 'multichoice',
      title: t('The spring', 'Mata air'),
      text: t(
        '<p>Around the spring stands old forest. What does it do with so much rain?</p>',
        '<p>Di sekitar mata air ada hutan tua. Apa yang dilakukannya dengan hujan sebanyak itu?</p>',
      ),
      answers: [
        right(
          t(
            'It keeps the water, and gives it to the river slowly',
            'Menyimpan air dan mengalirkannya pelan-pelan ke sungai',
          ),
          t(
            'That is why the river runs in the dry months, too.',
            'Karena itu sungai tetap mengalir pada musim kemarau.',
          ),
        ),
        wrong(
          t('It drinks all of it', 'Meminum semuanya'),
          t('Then there would be no river.', 'Kalau begitu, tidak akan ada sungai.'),
        ),
        wrong(
          t('Nothing: the rain runs off', 'Tidak ada: hujan mengalir begitu saja'),
          t('That happens where the forest is gone.', 'Itu terjadi kalau hutannya sudah hilang.'),
        ),
      ],
    },
    fork: {
      type: 'content',
      title: t('Two ways through Bogor', 'Dua jalan melalui Bogor'),
      text: t(
        '<p><img src="@pictures/mangrove.svg" alt="Trees on the bank of the river" width="640" height="320"></p><p>The water divides. One arm runs through gardens, the other past houses and workshops.</p>',
        '<p><img src="@pictures/mangrove.svg" alt="Pohon di tepi sungai" width="640" height="320"></p><p>Air terbagi dua. Satu cabang melewati kebun, yang lain melewati rumah dan bengkel.</p>',
      ),
      answers: [
        button(t('Through the gardens', 'Lewat kebun'), 'gardens'),
        button(t('Past the houses', 'Lewat permukiman'), 'houses'),
      ],
    },
    gardens: {
      type: 'multichoice',
      several: true,
      title: t('The gardens', 'Kebun'),
      text: t(
        '<p>What gets into the river here? Choose all that is right.</p>',
        '<p>Apa yang masuk ke sungai di sini? Pilih semua yang benar.</p>',
      ),
      answers: [
        right(t('Soil', 'Tanah'), undefined, 'gate'),
        right(t('Fertiliser', 'Pupuk'), undefined, 'gate'),
        wrong(t('Salt from the sea', 'Garam dari laut')),
      ],
    },
    houses: {
      type: 'matching',
      title: t('The houses', 'Permukiman'),
      text: t(
        '<p>What belongs where, so that it doesn’t end in the river?</p>',
        '<p>Apa tempatnya masing-masing, supaya tidak berakhir di sungai?</p>',
      ),
      pairs: [
        [t('Leaves and peel', 'Daun dan kulit buah'), t('Compost', 'Kompos')],
        [t('Bottles', 'Botol'), t('Waste bank', 'Bank sampah')],
        [t('Old oil', 'Oli bekas'), t('Workshop', 'Bengkel')],
      ],
      answers: [
        right('', t('Your street would be proud of you.', 'Warga sekampung pasti bangga.')),
        wrong('', t('Think of what rots.', 'Pikirkan mana yang membusuk.')),
      ],
    },
    gate: {
      type: 'shortanswer',
      title: t('The sluice', 'Pintu air'),
      text: t(
        '<p>All of Jakarta knows this gate: when the water stands high here, the news tells it. What is it called?</p>',
        '<p>Semua orang Jakarta mengenal pintu air ini: kalau airnya tinggi, beritanya ada di mana-mana. Apa namanya?</p>',
      ),
      answers: [
        right('Manggarai', t('It opened in 1919.', 'Dibuka pada tahun 1919.')),
        right('* Manggarai'),
        wrong('*', t('A station has the same name.', 'Sebuah stasiun bernama sama.')),
      ],
    },
    sea: {
      type: 'essay',
      title: t('The sea', 'Laut'),
      text: t(
        '<p>You have arrived. What would you tell the other drops about the way?</p>',
        '<p>Kamu sudah sampai. Apa yang akan kamu ceritakan kepada tetes-tetes lain tentang perjalananmu?</p>',
      ),
      answers: [{ score: 5, to: 'end' }],
    },
  },
};

/** All kinds of questions, also without a connection. */
const animals: Lesson = {
  id: 2,
  ...{ review: true, canreview: true, maxattempts: 3, isOffline: true },
  ...{ progressbar: true, ongoing: true, displaymenu: true },
  pages: {
    station: {
      type: 'content',
      title: t('At the station', 'Di stasiun'),
      text: t(
        '<p>The line from Bogor to Jakarta runs beside the river. Look out of the window: who lives there?</p>',
        '<p>Jalur Bogor–Jakarta menyusuri sungai. Lihat ke luar jendela: siapa yang hidup di sana?</p>',
      ),
      answers: [
        button(t('Get in', 'Naik')),
        button(t('Walk to the last stop', 'Jalan kaki ke halte terakhir'), 'end'),
      ],
    },
    bird: {
      type: 'multichoice',
      title: t('Something blue', 'Sesuatu yang biru'),
      text: t(
        '<p>Something small and blue sits above the water, and dives. What is it?</p>',
        '<p>Sesuatu yang kecil dan biru bertengger di atas air, lalu menyelam. Apa itu?</p>',
      ),
      answers: [
        right(t('A kingfisher', 'Raja udang'), t('It eats fish.', 'Makanannya ikan.')),
        wrong(
          t('A sparrow', 'Burung gereja'),
          t('These don’t dive.', 'Burung ini tidak menyelam.'),
        ),
      ],
    },
    fish: {
      type: 'numerical',
      title: t('How many?', 'Berapa banyak?'),
      text: t(
        '<p>In 1910, 187 kinds of fish lived in the Ciliwung. A hundred years later, 20 were left. How many had gone?</p>',
        '<p>Pada tahun 1910 ada 187 jenis ikan di Ciliwung. Seratus tahun kemudian tersisa 20. Berapa jenis yang hilang?</p>',
      ),
      answers: [
        right('167', t('Nine in ten.', 'Sembilan dari sepuluh.')),
        wrong('*', t('Take away what was left.', 'Kurangi dengan yang tersisa.')),
      ],
    },
    turtle: {
      type: 'shortanswer',
      title: t('A shell in the sand', 'Tempurung di pasir'),
      text: t(
        '<p>It carries its house, and digs itself in when you come near. Who is it?</p>',
        '<p>Ia membawa rumahnya dan mengubur diri kalau didekati. Siapa dia?</p>',
      ),
      answers: [
        right('*turtle'),
        right('bulus'),
        right('*kura-kura'),
        wrong('*', t('It is no crab.', 'Bukan kepiting.')),
      ],
    },
    food: {
      type: 'matching',
      title: t('Who eats what?', 'Siapa makan apa?'),
      text: t('<p>Find the right food.</p>', '<p>Temukan makanan yang tepat.</p>'),
      pairs: [
        [t('Kingfisher', 'Raja udang'), t('Fish', 'Ikan')],
        [t('Frog', 'Katak'), t('Mosquitoes', 'Nyamuk')],
        [t('Snail', 'Siput'), t('Algae', 'Ganggang')],
      ],
      answers: [right(''), wrong('')],
    },
    wish: {
      type: 'essay',
      title: t('The last stop', 'Halte terakhir'),
      text: t(
        '<p>Which of them would you like to see at your school, and what would it need?</p>',
        '<p>Hewan mana yang ingin kamu lihat di sekolahmu, dan apa yang dibutuhkannya?</p>',
      ),
      answers: [{ score: 3, to: 'end' }],
    },
  },
};

/**
 * Builds a page with two answers. "Safe" comes first either way, so isTrue moves the right answer
 * and not the wording: with false, as for the rain, the right one is second. The wrong answer has
 * no feedback text but names 'next' as its target, while most wrong answers in the longer lessons
 * leave the target out.
 */
const yesOrNo = (text: Text, isTrue: boolean): Lesson['pages'][string] => ({
  type: 'multichoice',
  title: t('Safe or not?', 'Aman atau tidak?'),
  text,
  answers: isTrue
    ? [right(t('Safe', 'Aman')), wrong(t('Not safe', 'Tidak aman'), undefined, 'next')]
    : [wrong(t('Safe', 'Aman'), undefined, 'next'), right(t('Not safe', 'Tidak aman'))],
});

/** Thirty seconds for three questions. */
const quick: Lesson = {
  id: 3,
  timelimit: 30,
  minquestions: 3,
  feedback: false,
  pages: {
    rain: yesOrNo(
      t(
        '<p>It has rained in Bogor for hours. Here the sun shines. You stand on the stones in the river.</p>',
        '<p>Di Bogor hujan sudah berjam-jam. Di sini matahari bersinar. Kamu berdiri di atas batu di tengah sungai.</p>',
      ),
      false,
    ),
    shoes: yesOrNo(
      t(
        '<p>You take samples from the bank, in boots, and two of you hold the rope.</p>',
        '<p>Kamu mengambil sampel dari tepi dengan sepatu bot, dan dua teman memegang tali.</p>',
      ),
      true,
    ),
    hands: yesOrNo(
      t(
        '<p>You eat your rice right after that, with your hands.</p>',
        '<p>Setelah itu kamu langsung makan nasi dengan tangan.</p>',
      ),
      false,
    ),
  },
};

/** Its password is also needed for every page that is sent later. */
const keeper: Lesson = {
  id: 4,
  ...{ password: 'manggarai', isOffline: true, displaymenu: true },
  pages: {
    level: {
      type: 'content',
      title: t('The gauge', 'Papan duga'),
      text: t(
        '<p>Every hour, the keeper of the sluice writes down how high the water stands. Above 950 centimetres he calls the city.</p>',
        '<p>Setiap jam penjaga pintu air mencatat tinggi muka air. Di atas 950 sentimeter ia menelepon balai kota.</p>',
      ),
      answers: [button(t('Open his book', 'Buka bukunya'))],
    },
    call: {
      type: 'numerical',
      title: t('When does he call?', 'Kapan ia menelepon?'),
      text: t(
        '<p>At 3 o’clock it is 870 cm, and it rises by 30 cm an hour. At what hour does it pass 950 cm?</p>',
        '<p>Pukul 3 tingginya 870 cm dan naik 30 cm setiap jam. Pukul berapa melewati 950 cm?</p>',
      ),
      answers: [right('5.6:6'), wrong('*')],
    },
  },
};

/**
 * Also the base of the closed lesson below, which takes over every field it doesn't set itself, so
 * a change to the page shows up in both.
 */
const once: Lesson = {
  id: 5,
  retake: false,
  pages: {
    promise: {
      type: 'multichoice',
      title: t('One chance', 'Satu kesempatan'),
      text: t('<p>Who reads the rules first?</p>', '<p>Siapa yang membaca aturan dulu?</p>'),
      answers: [right(t('I do', 'Saya')), wrong(t('Nobody', 'Tidak ada'), undefined, 'next')],
    },
  },
};

/**
 * A function because its closing time is counted from the start of the site. The spread has to
 * come first: id and retake would otherwise fall back to those of the lesson it copies, giving two
 * lessons with id 5. With retake set to true, the limit to one try is gone and the closing time is
 * what sets this lesson apart. The copy is shallow, so both lessons hold the same pages object.
 */
const closed = (now: number): Lesson => ({
  ...once,
  id: 6,
  retake: true,
  timeclose: dueIn(now, -1),
});

/** `now` is when the site has started. */
export const seedLessons = (now: number) => [journey, animals, quick, keeper, once, closed(now)];

/**
 * The module's id follows from the lesson's: lesson 1 becomes 1300 and lesson 6 becomes 1305. The
 * first lesson's nextModule, 1301, is written by hand and means lesson 2, so renumbering lessons
 * or changing the offset has to change it too. The instance is the plain lesson id, which the
 * reports compare with the lesson of a retake. The rest is spread last, so a field given there
 * replaces the default as a whole: a new grading object, for example, isn't merged with the grade
 * of 10.
 */
const module = ({ id }: Pick<Lesson, 'id'>, name: Text, rest: Partial<Module> = {}): Module => ({
  id: 1299 + id,
  ...{ course: RIVER, section: LEARN, modname: 'lesson', instance: id, name },
  grading: { grade: 10 },
  completion: finish,
  ...rest,
});

/**
 * The first four stay in the default course and section; the last two move to the course for
 * special cases, in the section that the caller passes in. The closed lesson is built only once
 * the start time is known, so its module is made from a bare id, which has to stay equal to the id
 * set in closed.
 */
export const lessonModules = (section: number): Module[] => [
  module(journey, t('The journey of a drop of rain', 'Perjalanan setetes hujan'), {
    groups: 'visible',
    description: t(
      '<p>Each of you finds another way to the sea.</p>',
      '<p>Setiap orang menemukan jalan lain ke laut.</p>',
    ),
  }),
  module(
    animals,
    t('For the train: who lives in the river?', 'Untuk di kereta: siapa penghuni sungai?'),
  ),
  module(quick, t('Thirty seconds: is it safe?', 'Tiga puluh detik: amankah?')),
  module(keeper, t('The sluice keeper’s book', 'Buku penjaga pintu air')),
  module(once, t('A lesson for once only', 'Pelajaran sekali saja'), {
    ...{ course: SPECIAL_CASES, section },
  }),
  module({ id: 6 }, t('A lesson that has closed', 'Pelajaran yang sudah ditutup'), {
    ...{ course: SPECIAL_CASES, section },
  }),
];

export const lessonsSection = { name: t('Odd lessons', 'Pelajaran yang aneh') };

/** What the classes have done so far: in both groups, one unfinished, and texts that wait for a teacher. */
export function seedRetakes(now: number): Retake[] {
  // Only the ids of pages, answers and pairs are read from these rules; the titles and texts in
  // Indonesian don't get into the retakes.
  const { pages } = rulesOf(journey, (text) => say(text, 'id'));
  // Ties a page's name to its place: 'spring' is second, so its rules are pages[1]. This needs
  // rulesOf to keep the order in which the pages are written. A name that isn't in the lesson
  // gives -1, finds no page, and makes the seeding throw as soon as the page is read.
  const names = Object.keys(journey.pages);
  // Answers are named by their place on the page, counted from 0, because their ids exist only in
  // the rules. The key also sets this form apart from a given answer that is already complete.
  const options = (...places: number[]) => ({ options: places });
  type Given = ReturnType<typeof options> | AddonModLessonGiven;
  // Builds one retake from the days since it began, the minutes it took and its answers in the
  // order they were given. Without minutes it stays unfinished. The number is the try, counted
  // from 0: a second retake of the same person has to pass its own, since lesson, person and
  // number together are how a retake is looked up for its report.
  const retake = (
    userid: number,
    [days, minutes]: [number, number?],
    answers: [name: string, given: Given][],
    number = 0,
  ): Retake => {
    const starttime = onEarlierDay(now, days);
    // Minutes become seconds: 9 gives an endtime 540 after the start, and leaving them out gives
    // undefined, which the reports read as unfinished. Pass a positive number or nothing, since 0
    // would be kept as the endtime itself.
    return {
      ...{ lesson: journey.id, userid, number, starttime },
      endtime: minutes && starttime + minutes * 60,
      steps: answers.map(([name, given], index) => {
        const page = pages[names.indexOf(name)];
        // Places become answer ids here: options(0, 1) on the gardens page gives the ids of soil
        // and fertiliser. A place beyond the last answer throws. Texts and matches are passed on
        // as they are.
        const chosen =
          'options' in given
            ? { answerids: given.options.map((at) => page.answers[at].id) }
            : given;
        // The try keeps two retakes of one person apart, and the index keeps two answers to the
        // same page apart: person 30 answers 'gate' twice, as 30-0-4 and 30-0-5. The lesson isn't
        // part of the id, which is enough while all retakes here belong to one lesson.
        const id = `${userid}-${number}-${index}`;
        // Steps lie 40 seconds apart, the first 40 seconds after the start. The longest retake has
        // seven, so its last is at 280 seconds, well within its 14 minutes. A retake with more
        // answers needs enough minutes to stay ahead of them.
        return { id, pageid: page.id, given: chosen, time: starttime + 40 * (index + 1) };
      }),
    };
  };
  const { pairs = [] } = pages[names.indexOf('houses')];
  // The fully right answer to the matching page: each pair's id points to the id of its own match,
  // in the same shape that the report reads.
  const sorted = { matches: Object.fromEntries(pairs.map(({ id, match }) => [id, match.id])) };
  // The shared beginning: the first button, then the right answer about the forest. It ends just
  // before the fork, where each retake goes its own way: place 0 to the gardens, 1 to the houses.
  // The type is spelled out because the entries would otherwise be inferred as plain arrays, not
  // as pairs of a name and an answer.
  const start: [string, Given][] = [
    ['cloud', options(0)],
    ['spring', options(0)],
  ];

  // Chosen to cover different ways through the lesson. Person 20 finishes through the gardens,
  // then takes the third button in a second try, which leads straight to the end. Person 21 stops
  // after a wrong answer and has no end. Person 30 goes past the houses and needs two tries at the
  // gate; person 31 finishes without the essay. With all four counted as students, a report shows
  // four finished attempts of 9, 4, 14 and 6 minutes, so an average time of 495 seconds.
  return [
    retake(
      20,
      [6, 9],
      [
        ...start,
        ['fork', options(0)],
        ['gardens', options(0, 1)],
        ['gate', { text: 'Manggarai' }],
        ['sea', { text: '<p>Hold on to the stones. The city is fast and dark.</p>' }],
      ],
    ),
    retake(20, [5, 4], [['cloud', options(2)]], 1),
    retake(
      21,
      [4],
      [
        ['cloud', options(0)],
        ['spring', options(1)],
      ],
    ),
    retake(
      30,
      [5, 14],
      [
        ...start,
        ['fork', options(1)],
        ['houses', sorted],
        ['gate', { text: 'Katulampa' }],
        ['gate', { text: 'pintu air manggarai' }],
        ['sea', { text: '<p>Jangan lewat selokan. Di kebun airnya masih bersih.</p>' }],
      ],
    ),
    retake(
      31,
      [3, 6],
      [...start, ['fork', options(0)], ['gardens', options(0)], ['gate', { text: 'Depok' }]],
    ),
  ];
}
