import { Injectable, type OutputEmitterRef } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreFormFile, CoreSiteFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { CoreDom } from '@/services/util/dom';
import { CoreForms } from '@/services/util/forms';
import type {
  CoreQuestionAnswers,
  CoreQuestionRecord,
  CoreQuestionSequenceCheck,
} from './question-record';

const SEQUENCE_CHECK = 'sequencecheck';
const REDO_BUTTON = 'button[name$="redo"], input[type="submit"][name$="redo"]';
const CONTROLS = '.im-controls button[name], .im-controls input[type="submit"]';
const ICONS: Record<string, [icon: string, color?: string]> = {
  requiresgrading: ['fas-circle-question'],
  correct: ['fas-check', 'success'],
  partiallycorrect: ['fas-square-check', 'warning'],
  incorrect: ['fas-xmark', 'danger'],
  notanswered: ['fas-xmark', 'danger'],
  invalidanswer: ['fas-triangle-exclamation', 'danger'],
};

/** Reads the markup in which sites give questions. */
@Injectable({ providedIn: 'root' })
export class CoreQuestionHelperProvider {
  /** Markup is read once, and what is found is taken out of these elements. */
  private readonly elements = new WeakMap<
    CoreQuestionRecord,
    { html: string; root: HTMLElement }
  >();

  /** The question's markup as elements of a document that runs and loads nothing. */
  getElement(question: CoreQuestionRecord): HTMLElement {
    const { html = '' } = question;
    const known = this.elements.get(question);
    if (known?.html === html) {
      return known.root;
    }
    const root = parse(html);
    this.elements.set(question, { html, root });

    return root;
  }

  /** Scripts have no business in a question: what they would do, its component does. */
  extractQuestionScripts(question: CoreQuestionRecord): void {
    this.getElement(question)
      .querySelectorAll('script')
      .forEach((script) => script.remove());
  }

  getQuestionSequenceCheckFromHtml(html: string): CoreQuestionSequenceCheck | undefined {
    return findSequenceCheck(parse(html));
  }

  getSequenceCheck(question: CoreQuestionRecord): CoreQuestionSequenceCheck | undefined {
    return findSequenceCheck(this.getElement(question));
  }

  /** Takes out the button with which people get another question like one that was judged. */
  extractQbehaviourRedoButton(question: CoreQuestionRecord): void {
    question.behaviourButtons = [];
    this.extractButtons(question, REDO_BUTTON, false);
  }

  /** Takes out the buttons with which the site judges an answer at once. */
  extractBehaviourButtons(question: CoreQuestionRecord): void {
    this.extractButtons(question, CONTROLS, true);
  }

  /** What the site says is wrong with the answer. */
  getValidationErrorFromHtml(question: CoreQuestionRecord): string | undefined {
    return this.extract(question, '.question-error')?.textContent.trim();
  }

  extractQuestionFeedback(question: CoreQuestionRecord): void {
    question.feedbackHtml = this.extractWords(question, '.question-feedback');
  }

  extractQuestionComment(question: CoreQuestionRecord): void {
    question.commentHtml = this.extractWords(question, '.question-comment');
  }

  /** Takes away the box that tells the question's number, state and marks. */
  extractQuestionInfoBox(question: CoreQuestionRecord, selector: string): void {
    this.extract(question, selector);
  }

  removeControls(question: CoreQuestionRecord): void {
    this.extract(question, '.im-controls');
  }

  /** Fills the question's fields with what was answered on this device. */
  loadLocalAnswersInHtml(question: CoreQuestionRecord): void {
    const answers = question.localAnswers ?? {};
    const fields = this.getElement(question).querySelectorAll<HTMLInputElement>('[name]');
    for (const field of fields) {
      const value = answers[field.name];
      if (value === undefined || field.name.endsWith(SEQUENCE_CHECK)) {
        continue;
      }
      if (field.type === 'radio' || field.type === 'checkbox') {
        field.toggleAttribute('checked', field.value === value);
      } else if (field.localName === 'textarea') {
        field.textContent = value;
      } else if (field.type !== 'hidden' || !findBox(fields, field.name)) {
        field.setAttribute('value', value);
      }
    }
  }

  /** The files of the answer as the site has them; nothing for questions that take none. */
  getSiteFiles(question: CoreQuestionRecord): CoreFormFile[] | undefined {
    const place = this.getElement(question).querySelector('.question-files');

    return place ? filesIn(place) : undefined;
  }

  /** Whether the question wants more files than these. */
  lacksFiles(question: CoreQuestionRecord, count: number): boolean {
    const place = this.getElement(question).querySelector<HTMLElement>('.question-files');

    return count < Number(place?.dataset['minFiles'] ?? 0);
  }

  /** What the text of the answer shows: pictures in a draft area, with the addresses that open them. */
  getPictures(question: CoreQuestionRecord): CoreSiteFile[] {
    const place = this.getElement(question).querySelector('.question-pictures');

    return place ? filesIn(place) : [];
  }

  /** The options that these answers choose, as markup; nothing for questions without options. */
  getChosenOptions(
    question: CoreQuestionRecord,
    answers: CoreQuestionAnswers,
  ): string[] | undefined {
    const options = [...this.getElement(question).querySelectorAll('.question-option')];
    const isChosen = (option: Element) => {
      const field = option.querySelector<HTMLInputElement>('input:not([type="hidden"])');
      return !!field && answers[field.name] === field.value;
    };

    return options.length
      ? options.filter(isChosen).map((option) => option.querySelector('label')?.innerHTML ?? '')
      : undefined;
  }

  // For the screens around the questions.

  getAnswersFromForm(form: HTMLFormElement): CoreQuestionAnswers {
    return CoreForms.getDataFromForm(form);
  }

  /** What the names of the question's fields begin with. */
  getPrefix(question: CoreQuestionRecord): string {
    return this.getSequenceCheck(question)?.name.slice(0, -SEQUENCE_CHECK.length) ?? '';
  }

  /** Those of the answers that belong to this question, without its sequence check. */
  getAnswersOf(question: CoreQuestionRecord, answers: CoreQuestionAnswers): CoreQuestionAnswers {
    const check = this.getSequenceCheck(question)?.name;
    const prefix = this.getPrefix(question);

    return Object.fromEntries(
      Object.entries(answers).filter(
        ([name]) => prefix && name !== check && name.startsWith(prefix),
      ),
    );
  }

  /** What the question's fields hold as the site has them. */
  getSiteAnswers(question: CoreQuestionRecord): CoreQuestionAnswers {
    const form = document.implementation.createHTMLDocument().createElement('form');
    form.append(...parse(question.html ?? '').childNodes);

    return this.getAnswersOf(question, this.getAnswersFromForm(form));
  }

  /** Whether somebody has answered, as far as this device can tell. */
  isAnswered(question: CoreQuestionRecord, answers: CoreQuestionAnswers): boolean {
    // The names of a behaviour's fields begin with "-".
    const prefix = `${this.getPrefix(question)}-`;
    const own = Object.entries(answers).filter(([name]) => !name.startsWith(prefix));

    return CoreQuestionDelegate.isAnswered(question, Object.fromEntries(own));
  }

  populateQuestionStateClass(question: CoreQuestionRecord): void {
    question.stateClass = `core-question-${question.stateclass}`;
  }

  /** The icon that stands for a state, and its colour; nothing for states without one. */
  getStateIcon(stateclass: string): { name: string; color?: string } | undefined {
    const icon = ICONS[stateclass];

    return icon && { name: icon[0], color: icon[1] };
  }

  getCorrectIcon(): { fullName: string } {
    return { fullName: ICONS['correct'][0] };
  }

  getPartiallyCorrectIcon(): { fullName: string } {
    return { fullName: ICONS['partiallycorrect'][0] };
  }

  getIncorrectIcon(): { fullName: string } {
    return { fullName: ICONS['incorrect'][0] };
  }

  /** Says why a question can't be shown, and has its page give up. */
  showComponentError(onAbort: OutputEmitterRef<void>, message?: string): void {
    void CoreDomUtils.showErrorModal(message ?? Translate.instant('core.question.errorquestion'));
    onAbort.emit();
  }

  private extractButtons(question: CoreQuestionRecord, selector: string, isFinal: boolean): void {
    const buttons = this.getElement(question).querySelectorAll<HTMLButtonElement>(selector);
    for (const button of buttons) {
      const { name, value, disabled } = button;
      const label = button.textContent.trim() || value.trim();
      (question.behaviourButtons ??= []).push({ name, value, label, disabled, isFinal });
      button.remove();
    }
  }

  /** Sites also send boxes in which there is nothing. */
  private extractWords(question: CoreQuestionRecord, selector: string): string | undefined {
    const html = this.extract(question, selector)?.innerHTML;

    return CoreDom.htmlIsBlank(html) ? undefined : html;
  }

  private extract(question: CoreQuestionRecord, selector: string): Element | undefined {
    const element = this.getElement(question).querySelector(selector) ?? undefined;
    element?.remove();

    return element;
  }
}

export const CoreQuestionHelper = makeSingleton(CoreQuestionHelperProvider);

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

const filesIn = (place: Element): CoreSiteFile[] =>
  Array.from(place.querySelectorAll('a'), (link) => ({
    filename: link.textContent.trim(),
    fileurl: link.href,
  }));

function findSequenceCheck(root: HTMLElement): CoreQuestionSequenceCheck | undefined {
  const field = root.querySelector<HTMLInputElement>(`input[name$="${SEQUENCE_CHECK}"]`);

  return field ? { name: field.name, value: field.value } : undefined;
}

/** Boxes have a hidden field before them, which speaks for them when they aren't ticked. */
const findBox = (fields: NodeListOf<HTMLInputElement>, name: string) =>
  [...fields].some((field) => field.name === name && field.type === 'checkbox');
