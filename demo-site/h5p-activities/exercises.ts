/*
 * Holds the questions of the demo contents as plain data, with their texts in English and
 * Indonesian. The package builder and the player turn an exercise into JSON for its script, and
 * the seed makes activities and past answers from the same objects. Right options are given by
 * their index and gaps by their order, so whoever reorders options must change the indexes too.
 */
import type { Exercise } from './package.ts';

/**
 * The keys are the language codes that also stand in package names, as in water-id.h5p.
 */
const t = (en: string, id: string) => ({ en, id });

/**
 * Two activities share this exercise. In seeded attempts a task has as many points as it has right
 * options or gaps, so these three tasks give 2 + 1 + 1 = 4.
 */
export const water: Exercise = {
  name: 'water',
  title: t('How clean is this water?', 'Seberapa bersih air ini?'),
  tasks: [
    {
      question: t(
        'Which animals tell you that the water is clean?',
        'Hewan mana yang menunjukkan airnya bersih?',
      ),
      options: [
        t('Larvae of stoneflies', 'Larva lalat batu'),
        t('Sludge worms', 'Cacing lumpur'),
        t('Larvae of mayflies', 'Larva lalat sehari'),
      ],
      correct: [0, 2],
      hint: t('Two of them need much oxygen.', 'Dua di antaranya butuh banyak oksigen.'),
    },
    {
      question: t('Complete the sentence.', 'Lengkapi kalimatnya.'),
      text: t(
        'Warm water holds less ___ than cold water.',
        'Air hangat mengandung lebih sedikit ___ daripada air dingin.',
      ),
      gaps: [t('oxygen', 'oksigen')],
      hint: t('Fish breathe it.', 'Ikan menghirupnya.'),
    },
    {
      question: t(
        'The water foams below a pipe. What do you do first?',
        'Air berbusa di bawah sebuah pipa. Apa yang kamu lakukan dulu?',
      ),
      options: [
        t('I taste it.', 'Aku mencicipinya.'),
        t('I take a photo and note the place.', 'Aku memotretnya dan mencatat tempatnya.'),
        t('I close the pipe with stones.', 'Aku menutup pipanya dengan batu.'),
      ],
      correct: [1],
    },
  ],
};

/**
 * The gaps fill the ___ in their order: first three, then surface. Both languages need the same
 * number of ___, since one list of gaps serves them.
 */
export const samples: Exercise = {
  name: 'samples',
  title: t('Taking samples', 'Mengambil sampel'),
  tasks: [
    {
      question: t('Fill the gaps.', 'Isi bagian yang kosong.'),
      text: t(
        'Rinse the bottle ___ times, then fill it below the ___ of the water.',
        'Bilas botol ___ kali, lalu isi di bawah ___ air.',
      ),
      gaps: [t('three', 'tiga'), t('surface', 'permukaan')],
      hint: t(
        'What swims on top would come into the bottle, too.',
        'Yang mengapung di atas akan ikut masuk ke botol.',
      ),
    },
  ],
};

/**
 * Option 1 alone is right, so a wrong seeded answer names option 0, the first that is not in
 * correct.
 */
export const floods: Exercise = {
  name: 'floods',
  title: t('Why rivers flood', 'Mengapa sungai meluap'),
  tasks: [
    {
      question: t(
        'Where does rain reach the river first?',
        'Di mana air hujan paling cepat sampai ke sungai?',
      ),
      options: [
        t('In the forest', 'Di hutan'),
        t('In the city', 'Di kota'),
        t('On rice fields', 'Di sawah'),
      ],
      correct: [1],
      hint: t('Roofs and streets take in nothing.', 'Atap dan jalan tidak menyerap apa-apa.'),
    },
  ],
};

/** Brings along what authors' programs put into a package: libraries for everything, and all their languages. */
export const delta: Exercise = {
  name: 'delta',
  title: t('A presentation about the delta', 'Presentasi tentang delta'),
  libraryCount: 60,
  tasks: [
    {
      question: t('What builds a delta?', 'Apa yang membentuk delta?'),
      options: [
        t('Mud that the river brings', 'Lumpur yang dibawa sungai'),
        t('Sand from the sea', 'Pasir dari laut'),
      ],
      correct: [0],
    },
  ],
};

/**
 * Package files and the player look an exercise up here by the name before -en.h5p or -id.h5p.
 * Their patterns take word characters, so a name must not contain a hyphen.
 */
export const exercises = [floods, samples, water, delta];
