import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import type { AddonModSurveyQuestion } from './survey.contract';

/** A question, or the heading of a group, as the form shows it. */
export interface AddonModSurveyEntry extends AddonModSurveyQuestion {
  multiArray: string[];
  optionsArray: string[];
  /** Under which its answer is sent; absent for headings. */
  name?: string;
  /** Its number in the form, from 1; absent for headings. */
  num?: number;
}

/** Makes the form of a survey from the questions of the site. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyHelperProvider {
  /** The parts of a text with commas; other values stay as they are. */
  commaStringToArray<Value>(value: Value): Value extends string ? string[] : Value {
    const parts = typeof value === 'string' ? (value ? value.split(',') : []) : value;

    return parts as Value extends string ? string[] : Value;
  }

  /** The questions that belong to no other, by their ids. */
  getParentQuestions(questions: AddonModSurveyQuestion[]): Record<number, AddonModSurveyQuestion> {
    return Object.fromEntries(
      questions.filter(({ parent }) => parent === 0).map((question) => [question.id, question]),
    );
  }

  /** The questions with their answers, as markup to read. */
  summarise(questions: AddonModSurveyEntry[], answers: Record<string, string>): string {
    return questions
      .map(({ name, text, optionsArray }) => {
        const given = (name && answers[name]) ?? '';
        const answer = optionsArray.length ? optionsArray[Number(given) - 1] : given;

        return answer ? `<p><strong>${text}</strong></p>${writePlainText(answer)}` : '';
      })
      .join('');
  }

  /** Numbers and names the questions. One that is asked on two scales becomes two. */
  formatQuestions(questions: AddonModSurveyQuestion[]): AddonModSurveyEntry[] {
    const prefer = Translate.instant('addon.mod_survey.ipreferthat');
    const found = Translate.instant('addon.mod_survey.ifoundthat');
    const parents = this.getParentQuestions(questions);
    let num = 1;

    return questions.flatMap((question): AddonModSurveyEntry[] => {
      const { id, text } = question;
      const entry = {
        ...question,
        multiArray: this.commaStringToArray(question.multi),
        optionsArray: this.commaStringToArray(question.options),
      };
      const parent = parents[question.parent];
      if (!parent) {
        return [entry.multiArray.length ? entry : { ...entry, name: `q${id}`, num: num++ }];
      }

      const inGroup = { ...entry, required: true };
      switch (parent.type) {
        case 1:
          return [{ ...inGroup, name: `q${id}`, num: num++ }];
        case 2:
          return [{ ...inGroup, name: `qP${id}`, num: num++ }];
        default:
          return [
            { ...inGroup, text: `${prefer} ${text}`, name: `qP${id}`, num: num++ },
            { ...inGroup, text: `${found} ${text}`, name: `q${id}`, num: num++ },
          ];
      }
    });
  }
}

export const AddonModSurveyHelper = makeSingleton(AddonModSurveyHelperProvider);
