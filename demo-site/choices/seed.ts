/*
 * Builds the choices of course 2 from a compact list of samples, where each option names the
 * people who have chosen it. The seeding function fills in default settings, numbers choices and
 * options by their position, and turns the names under the options into one answer per person and
 * choice. It reads the samples a second time for the activities, so both lists have the same order
 * and a choice's id matches its activity's instance. Times are worked out from the now that is
 * passed in.
 */
import type { AddonModChoiceRecord } from '../../src/activities/choice/choice.contract.ts';
import { dueIn, opensIn } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

export interface Choice extends Pick<
  AddonModChoiceRecord,
  'allowmultiple' | 'allowupdate' | 'publish' | 'showavailable' | 'showresults'
> {
  id: number;
  /** In seconds. */
  timeopen?: number;
  timeclose?: number;
  /**
   * An option without max takes any number of people.
   */
  options: { id: number; text: Text; max?: number }[];
}

/**
 * One person's whole answer to one choice, with every option they picked in optionids, so counting
 * these records counts people and not votes.
 */
export interface ChoiceAnswer {
  choiceid: number;
  userid: number;
  optionids: number[];
}

/** A choice with its activity: options are numbered by themselves, and come with the people who have chosen them. */
interface Sample extends Partial<Omit<Choice, 'id' | 'options'>> {
  /**
   * Leaves out what seedChoices derives or sets itself.
   */
  module: Omit<Module, 'id' | 'modname' | 'instance' | 'course'>;
  options: { text: Text; max?: number; chosenBy?: number[] }[];
}

/**
 * The rule has to stay 'submit', the name under which answering a choice reports its condition.
 */
const choose = { rule: 'submit', description: { en: 'Choose', id: 'Memilih' } };

/**
 * The order decides the ids, so a new sample belongs at the end. Between them the samples cover
 * limits, several options, a closed choice, one not yet open and one that can't be changed. In the
 * first, the boat has max 2 and two people, so it is full from the beginning. The day in dates and
 * the one given to dueIn or opensIn have to agree, as with -10 in the third.
 */
const samples = (now: number): Sample[] => [
  {
    module: {
      section: 1,
      name: { en: 'Which group do you join?', id: 'Ikut kelompok mana?' },
      description: {
        en: '<p>Each group looks after one part of the forest until June. The boat takes two.</p>',
        id: '<p>Setiap kelompok mengamati satu bagian hutan sampai Juni. Perahu hanya muat dua orang.</p>',
      },
      completion: [choose],
    },
    showavailable: true,
    options: [
      { text: { en: 'Roots and mud', id: 'Akar dan lumpur' }, max: 8, chosenBy: [9, 20, 21] },
      { text: { en: 'Crabs and snails', id: 'Kepiting dan siput' }, max: 8, chosenBy: [6, 22] },
      {
        text: { en: 'Birds, from the boat', id: 'Burung, dari perahu' },
        max: 2,
        chosenBy: [5, 10],
      },
      { text: { en: 'Rubbish: what the sea brings', id: 'Sampah: yang dibawa laut' }, max: 8 },
    ],
  },
  {
    module: {
      section: 2,
      name: { en: 'What can you bring on Thursday?', id: 'Apa yang bisa kamu bawa hari Kamis?' },
    },
    allowmultiple: true,
    publish: false,
    showresults: 'afteranswer',
    options: [
      { text: { en: 'A glass jar with a lid', id: 'Toples kaca bertutup' }, chosenBy: [5, 6, 9] },
      { text: { en: 'A magnifying glass', id: 'Kaca pembesar' }, chosenBy: [6] },
      { text: { en: 'A small <em>net</em>', id: '<em>Jaring</em> kecil' }, chosenBy: [10, 11] },
    ],
  },
  {
    module: {
      section: 1,
      name: { en: 'Where did we go?', id: 'Kita jadi ke mana?' },
      dates: [{ label: { en: 'Closed:', id: 'Ditutup:' }, day: -10 }],
    },
    timeclose: dueIn(now, -10),
    showresults: 'afterclose',
    options: [
      { text: 'Muara Angke', chosenBy: [4, 5, 9, 20, 21, 22, 23] },
      { text: 'Pulau Rambut', chosenBy: [6, 10, 11] },
      { text: { en: 'The aquarium', id: 'Akuarium' } },
    ],
  },
  {
    module: {
      section: 2,
      name: { en: 'Which report first?', id: 'Laporan mana dulu?' },
      dates: [{ label: { en: 'Opens:', id: 'Dibuka:' }, day: 3, opens: true }],
    },
    timeopen: opensIn(now, 3),
    options: [{ text: { en: 'Crabs', id: 'Kepiting' } }, { text: { en: 'Birds', id: 'Burung' } }],
  },
  {
    module: {
      section: 2,
      name: { en: 'How fast did we go today?', id: 'Seberapa cepat pelajaran hari ini?' },
      description: {
        en: '<p>Only your teacher sees the answers. You can’t change yours later.</p>',
        id: '<p>Hanya guru yang melihat jawabannya. Jawaban tidak bisa diubah.</p>',
      },
    },
    allowupdate: false,
    publish: false,
    showresults: 'never',
    options: [
      { text: { en: 'Too fast', id: 'Terlalu cepat' }, chosenBy: [9] },
      { text: { en: 'Just right', id: 'Pas' }, chosenBy: [5, 6] },
      { text: { en: 'Too slow', id: 'Terlalu lambat' } },
    ],
  },
];

/** The choices of the biology course. */
export function seedChoices(now: number): {
  modules: Module[];
  choices: Choice[];
  answers: ChoiceAnswer[];
} {
  // Filled as a side effect while the options are mapped below, so it is complete only once
  // choices has been built.
  const answers: ChoiceAnswer[] = [];
  // The settings are spread after the defaults, so a sample states just what differs from them.
  const choices = samples(now).map(({ module: _, options, ...settings }, index): Choice => {
    const choiceid = index + 1;
    return {
      id: choiceid,
      allowmultiple: false,
      allowupdate: true,
      publish: true,
      showavailable: false,
      showresults: 'always',
      ...settings,
      options: options.map(({ text, max, chosenBy = [] }, place) => {
        // The third option of choice 2 gets 10 * 2 + 2 = 22. This keeps ids distinct for up to ten
        // options; an eleventh in choice 1 would get 20, the first id of choice 2.
        const id = 10 * choiceid + place;
        for (const userid of chosenBy) {
          // Person 6 chose the first two options of choice 2: the first makes an answer with [20],
          // the second adds 21 to it.
          const answer = answers.find((one) => one.choiceid === choiceid && one.userid === userid);
          answer?.optionids.push(id);
          if (!answer) {
            answers.push({ choiceid, userid, optionids: [id] });
          }
        }
        return { id, text, max };
      }),
    };
  });
  // The first sample becomes module 2100 with instance 1, which is how the choice with id 1 is
  // found again.
  const modules = samples(now).map(({ module }, index): Module => ({
    ...module,
    id: 2100 + index,
    course: 2,
    modname: 'choice',
    instance: index + 1,
  }));

  return { modules, choices, answers };
}
