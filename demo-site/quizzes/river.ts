/*
 * Holds the two quizzes of the river project and an answer that somebody has begun for the second
 * one. The seed of the quizzes appends `riverQuizzes` to its own samples and fills in what they
 * leave out, such as the behaviour of the second. It then calls `beginReport` for an attempt at
 * that quiz, which also stores a picture among the person's drafts, so the call changes the site
 * and doesn't just return data.
 */
import { hour, onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import { saveDraft } from '../core/drafts.ts';
import type { Text } from '../core/text.ts';
import { pictures } from '../media/pictures.ts';
import type { Response } from './attempts.ts';
import type { Question } from './questions.ts';

const t = (en: string, id: string): Text => ({ en, id });

/** One of these, as chance has it, and another one after each answer. */
const animals: Question[] = [
  {
    type: 'truefalse',
    right: true,
    text: t(
      '<p>The water monitor swims well enough to cross the Ciliwung at high water.</p>',
      '<p>Biawak air cukup pandai berenang untuk menyeberangi Ciliwung saat banjir.</p>',
    ),
    feedback: t('It can stay below for half an hour.', 'Ia bisa menyelam setengah jam.'),
  },
  {
    type: 'truefalse',
    right: false,
    text: t(
      '<p>The armoured catfish in our nets has always lived in the Ciliwung.</p>',
      '<p>Ikan sapu-sapu di jaring kita sejak dulu hidup di Ciliwung.</p>',
    ),
    feedback: t(
      'It comes from South America: people let it go from their aquariums.',
      'Asalnya dari Amerika Selatan: orang melepasnya dari akuarium.',
    ),
  },
  {
    type: 'shortanswer',
    right: ['kingfisher', 'a kingfisher', 'raja udang', 'burung raja udang'],
    text: t(
      '<p>Blue and orange, and quick as an arrow over the water: which bird is it?</p>',
      '<p>Biru dan jingga, melesat seperti anak panah di atas air: burung apa itu?</p>',
    ),
  },
];

/**
 * Once answered, `judge` gives undefined for it, so its 5 marks wait for a person.
 */
const report: Question = {
  type: 'essay',
  format: 'editor',
  files: 2,
  marks: 5,
  text: t(
    '<p>Describe one place on our river as it is today, with a drawing.</p>',
    '<p>Gambarkan satu tempat di sungai kita seperti keadaannya hari ini, lengkap dengan gambar.</p>',
  ),
};

/** The quizzes of the project. */
export const riverQuizzes = [
  {
    module: {
      course: 11,
      section: 1,
      name: t('Who lives in the river?', 'Siapa yang hidup di sungai?'),
      description: t(
        '<p>A question at a time, as many as you like.</p>',
        '<p>Satu demi satu, sebanyak yang kamu mau.</p>',
      ),
    },
    behaviour: 'immediatefeedback' as const,
    canRedo: true,
    pages: [
      [{ type: 'random' as const, from: animals, text: '' }],
      [{ type: 'random' as const, from: [...animals].reverse(), text: '' }],
    ],
  },
  {
    module: {
      course: 11,
      section: 1,
      name: t('A place on the river', 'Satu tempat di sungai'),
    },
    pages: [[report]],
  },
];

/** What somebody has begun on the site itself, where texts can have pictures. */
export function beginReport(site: DemoSite, userid: number): Response {
  const name = 'river-mouth.svg';
  const content = Buffer.from(pictures['mangrove.svg']);
  // The draft has to be saved before the text is written, because the address of the picture
  // contains the `itemid` that this returns. The person must exist on the site.
  const { itemid } = saveDraft(site, site.person(userid)!, 0, name, content);
  // The address repeats the user's id, the draft's `itemid` and the file's name; if one of them
  // differs from what was saved, the picture isn't found.
  const answer = `<p>Where the river meets the sea, the water is brown, and between the roots there are bottles.</p><p><img src="${site.url}/draftfile/5/user/draft/${itemid}/${name}" alt="Three mangroves in the water"></p>`;

  // The picture belongs to the text and not to the attached files, so `attachments` stays at 0
  // while `answer:itemid` names its draft. The time is an hour into yesterday's attempt, which the
  // seed begins at the same `onEarlierDay`.
  return {
    answers: { answer, 'answer:itemid': String(itemid), answerformat: '1', attachments: '0' },
    sequenceCheck: 2,
    time: onEarlierDay(site.now, 1) + hour,
  };
}
