/*
 * Turns a question of an attempt into the markup that the app shows, with its state, fields,
 * buttons and, once judged, its solution. questionMarkup builds the frame and leaves the fields to
 * answerMarkup, which chooses by type. The field names are the other half of a contract: they
 * start with the prefix, and what follows it is the name under which the answer is stored and
 * looked up here again. Once a question is judged, its fields are disabled or give way to plain
 * text.
 */
import type { AddonModQuizAnswers } from '../../src/activities/quiz/quiz.contract.ts';
import { html, Html } from '../core/html.ts';
import type { Text } from '../core/text.ts';
import { behaviours, questionTypes } from './plugins.ts';
import { marksOf, statusTexts, typeOf, type Question, type QuestionState } from './questions.ts';

/** A question in an attempt, as it is to be shown. */
export interface ShownQuestion {
  question: Question;
  /** What the names of its fields begin with. */
  prefix: string;
  /**
   * Missing for a question that only informs; the markup then leaves the place of the number
   * empty.
   */
  number?: string;
  answers: AddonModQuizAnswers;
  sequenceCheck: number;
  state: QuestionState;
  behaviour: string;
  /** Its share of the marks, once that is known. */
  fraction?: number;
  /** It was judged, and can't be answered any more. */
  isJudged: boolean;
  /** Has a button with which people check their answer at once. */
  hasCheck: boolean;
  /** Has a button with which people get another question in its place. */
  hasRedo: boolean;
  files: { name: string; url: string }[];
  /** Those in the text of the answer. */
  pictures: { name: string; url: string }[];
  /** What a teacher has written to it. */
  comment?: Text;
}

/**
 * satisfies checks that each entry has its languages and still keeps the exact keys, so a mistyped
 * word is an error.
 */
const words = {
  one: { en: 'Choose one:', id: 'Pilih satu:' },
  several: { en: 'Choose one or more:', id: 'Pilih satu atau lebih:' },
  answer: { en: 'Answer:', id: 'Jawaban:' },
  yes: { en: 'True', id: 'Benar' },
  no: { en: 'False', id: 'Salah' },
  check: { en: 'Check', id: 'Periksa' },
  redo: { en: 'Another question like this one', id: 'Soal lain seperti ini' },
  noNumber: { en: 'Please write a number.', id: 'Tuliskan sebuah angka.' },
  fewFiles: { en: 'Please add all files.', id: 'Tambahkan semua berkas.' },
  right: { en: 'The correct answer is:', id: 'Jawaban yang benar:' },
  marks: { en: 'Marked out of', id: 'Nilai maksimum' },
  mark: { en: 'Mark', id: 'Nilai' },
  outOf: { en: 'out of', id: 'dari' },
} satisfies Record<string, Text>;

/** The markup of a question. */
export function questionMarkup(shown: ShownQuestion, say: (text: Text) => string): string {
  const { question, prefix, state, isJudged, sequenceCheck, number } = shown;
  // For texts that hold markup themselves. Wrapped in Html they go into the template as markup,
  // not as text to be escaped.
  const rich = (text: Text) => new Html(say(text));

  // The hidden sequencecheck has to travel with the answers: a submission that lacks it, or has an
  // outdated number, is refused. The markup of the behaviour appears only for questions that have
  // marks.
  return html`<div class="question question-${typeOf(question)}">
    <div class="info">
      <strong>${number ?? ''}</strong>
      <div class="question-status">${say(statusTexts[state])}</div>
      ${marksOf(question) ? html`<div class="question-mark">${marks(shown, say)}</div>` : ''}
    </div>
    <div class="question-content">
      <input type="hidden" name="${prefix}sequencecheck" value="${sequenceCheck}" />
      <div class="question-text">${rich(question.text)}</div>
      <div class="question-answer">${answerMarkup(shown, say)}</div>
      ${
        state === 'invalidanswer' && !isJudged
          ? html`<div class="question-error">
              ${say(question.type === 'essay' ? words.fewFiles : words.noNumber)}
            </div>`
          : ''
      }
      ${marksOf(question) ? (behaviours[shown.behaviour]?.markup(shown) ?? '') : ''}
      ${
        shown.hasCheck
          ? html`<div class="im-controls">
              <button type="submit" name="${prefix}check" value="1">${say(words.check)}</button>
            </div>`
          : ''
      }
    </div>
    ${
      isJudged && marksOf(question)
        ? html`<div class="question-feedback">
            ${question.feedback ? html`<p>${rich(question.feedback)}</p>` : ''}${solution(question, say)}
          </div>`
        : ''
    }
    ${
      shown.hasRedo
        ? html`<button type="submit" name="${prefix}redo" value="1">${say(words.redo)}</button>`
        : ''
    }
    ${shown.comment ? html`<div class="question-comment">${rich(shown.comment)}</div>` : ''}
  </div>`.text;
}

function answerMarkup(shown: ShownQuestion, say: (text: Text) => string): Html {
  const { question, prefix, answers, isJudged } = shown;
  const off = disabled(isJudged);
  const name = `${prefix}answer`;
  switch (question.type) {
    case 'description':
      // There is nothing to answer, so this field records that the text was on the page.
      return html`<input type="hidden" name="${prefix}seen" value="1" />`;
    case 'truefalse':
      return options(shown, say, [
        { text: words.yes, value: '1', right: question.right },
        { text: words.no, value: '0', right: !question.right },
      ]);
    case 'multichoice':
      // The value is the place in the list of options, so stored answers hold only while that
      // order stays the same.
      return options(
        shown,
        say,
        question.options.map((option, index) => ({ ...option, value: String(index) })),
      );
    case 'essay':
      return essay(shown);
    case 'plugin':
      return questionTypes[question.plugin].markup(question.options, shown, say);
    case 'drawing':
      return html`<canvas width="300" height="200"></canvas>
        <script>
          window.drawn = true;
        </script>`;
    default:
      // Short and numerical answers share this field. The state becomes its class only after
      // judging, so it doesn't show right or wrong while people are still writing.
      return html`<label for="${name}">${say(words.answer)}</label>
        <input
          type="text"
          id="${name}"
          name="${name}"
          value="${answers['answer']}"
          class="${isJudged ? shown.state : ''}"
          ${question.type === 'numerical' ? new Html('inputmode="decimal"') : ''}
          ${off}
        />`;
  }
}

function options(
  { question, prefix, answers, isJudged }: ShownQuestion,
  say: (text: Text) => string,
  list: { text: Text; value: string; right?: boolean }[],
): Html {
  // True or false questions have no such property, so they get radio buttons like a single choice.
  const several = 'several' in question && question.several;
  // With several choices each option has a name of its own, such as "choice2", and stores "1" when
  // ticked. Otherwise all options share "answer", which holds the value of the chosen one.
  const rows = list.map(({ text, value, right }, index) => {
    const name = several ? `${prefix}choice${index}` : `${prefix}answer`;
    const isChosen = several ? answers[`choice${index}`] === '1' : answers['answer'] === value;
    // Only chosen options get a verdict. A right one that was missed stays unmarked here and
    // appears in the solution.
    const verdict = isJudged && isChosen ? (right ? 'correct' : 'incorrect') : '';
    const field = html`<input
      type="${several ? 'checkbox' : 'radio'}"
      name="${name}"
      id="${prefix}option${index}"
      value="${several ? 1 : value}"
      ${isChosen ? new Html('checked') : ''}
      ${disabled(isJudged)}
    />`;
    // Browsers send nothing for an unticked checkbox. The hidden 0 under the same name makes sure
    // that the choice is sent, and it comes first so that the 1 of a ticked box follows it.
    return html`<div class="question-option ${verdict}">
      ${several && !isJudged ? html`<input type="hidden" name="${name}" value="0" />` : ''}${field}
      <label for="${prefix}option${index}">${new Html(say(text))}</label>
    </div>`;
  });

  return html`<div class="question-prompt">${say(several ? words.several : words.one)}</div>
    ${rows}`;
}

function essay({ question, prefix, answers, isJudged, files, pictures }: ShownQuestion): Html {
  // An essay that says nothing else is plain text without files.
  const {
    format = 'plain',
    files: most = 0,
    requiredFiles = 0,
  } = question as Question & { type: 'essay' };
  const link = ({ name, url }: { name: string; url: string }) => html`<a href="${url}">${name}</a>`;
  const links = files.map(link);
  const text = answers['answer'] ?? '';
  if (isJudged) {
    // Text from the editor is markup, and its links to draft files are replaced by the addresses
    // in pictures. Other text is put in as text.
    const shown = format === 'editor' ? new Html(withPictures(text, pictures)) : html`${text}`;
    return html`${format === 'none' ? '' : html`<div class="question-written ${format}">${shown}</div>`}
      <div class="question-files">${links}</div>`;
  }
  // The hidden value is the number of the draft area with the files, or 0 while there is none. The
  // files themselves don't travel with the answers.
  const fieldOfFiles = html`<div
    class="question-files"
    data-min-files="${requiredFiles}"
    data-max-files="${most}"
    data-max-bytes="5242880"
  >
    <input
      type="hidden"
      name="${prefix}attachments"
      value="${answers['attachments'] ?? 0}"
    />${links}
  </div>`;

  if (format === 'none') {
    return fieldOfFiles;
  }

  // The editor needs two more fields: the format, and the draft area for pictures in the text.
  // That area is separate from the one for attachments.
  return html`<textarea name="${prefix}answer" class="${format}" rows="10">${text}</textarea> ${
      format === 'editor'
        ? html`<input type="hidden" name="${prefix}answerformat" value="1" />
            <input
              type="hidden"
              name="${prefix}answer:itemid"
              value="${answers['answer:itemid'] ?? 0}"
            />
            <div class="question-pictures">${pictures.map(link)}</div>`
        : ''
    }
    ${most ? fieldOfFiles : ''}`;
}

/** Draft areas are for those who write. */
const withPictures = (text: string, pictures: ShownQuestion['pictures']) =>
  pictures.reduce(
    (shown, { name, url }) =>
      shown.replaceAll(new RegExp(`[^"]*/draftfile/[^"]*/${name}(?=")`, 'g'), () => url),
    text,
  );

function marks(shown: ShownQuestion, say: (text: Text) => string): Html {
  const { question, fraction } = shown;
  const most = marksOf(question).toFixed(2);
  // No fraction means not judged yet, or that only a person can judge it. Then just the maximum is
  // shown. A fraction of 0.5 with 2 marks reads 1.00 out of 2.00.
  if (fraction === undefined) {
    return html`${say(words.marks)} ${most}`;
  }
  const mark = (fraction * marksOf(question)).toFixed(2);

  return html`${say(words.mark)} <b>${mark}</b> ${say(words.outOf)} ${most}`;
}

function solution(question: Question, say: (text: Text) => string): Html | string {
  // Empty for types that have no fixed solution, such as essays, and then the whole line is left
  // out.
  const rights = rightAnswers(question).map(say);

  return rights.length ? html`<p>${say(words.right)} ${new Html(rights.join(', '))}</p>` : '';
}

function rightAnswers(question: Question): Text[] {
  switch (question.type) {
    case 'multichoice':
      return question.options.filter(({ right }) => right).map(({ text }) => text);
    case 'truefalse':
      return [question.right ? words.yes : words.no];
    case 'shortanswer':
      // Several spellings may be accepted, but only the first is shown, so the one to present has
      // to lead the list.
      return question.right.slice(0, 1);
    case 'numerical':
      return [String(question.right)];
    case 'plugin':
      return questionTypes[question.plugin].solution(question.options);
    default:
      return [];
  }
}

const disabled = (isOff: boolean) => (isOff ? new Html('disabled') : '');
