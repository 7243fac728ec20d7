import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import {
  type AddonModFeedbackAnswer,
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  faultOf,
  isGiven,
  isQuestion,
} from './feedback-rules.contract';

export type AddonModFeedbackTemplateName =
  | 'label'
  | 'textfield'
  | 'numeric'
  | 'textarea'
  | 'multichoice-d'
  | 'multichoice-r'
  | 'multichoice-c'
  | 'captcha'
  | 'pagebreak';

/** An item as the form shows it, with its answer. */
export interface AddonModFeedbackFormItem extends AddonModFeedbackItem {
  templateName: AddonModFeedbackTemplateName;
  /** What stands behind the question, such as which numbers it takes. */
  postfix: string;
  value: AddonModFeedbackAnswer;
  /** What is wrong with the answer, once somebody wants to go on with it. */
  isEmpty: boolean;
  hasError: boolean;
}

const DISPLAYS = { dropdown: 'multichoice-d', radio: 'multichoice-r', checkboxes: 'multichoice-c' };
const KNOWN = ['label', 'textfield', 'textarea', 'numeric', 'multichoice', 'captcha', 'pagebreak'];

/** Makes forms of the questions that a site asks, and answers of forms. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackHelperProvider {
  /** Nothing for what the form doesn't show: kinds that the site alone knows, and in a preview what nobody answers there. */
  getItemForm(
    item: AddonModFeedbackItem,
    preview: boolean,
    value: AddonModFeedbackAnswer = '',
  ): AddonModFeedbackFormItem | undefined {
    const { typ, display = 'radio' } = item;
    if (!KNOWN.includes(typ) || (preview && typ === 'captcha')) {
      return undefined;
    }
    const templateName = (
      typ === 'multichoice' ? DISPLAYS[display] : typ
    ) as AddonModFeedbackTemplateName;

    return {
      ...item,
      templateName,
      postfix: typ === 'numeric' ? this.describeRange(item) : '',
      value: templateName === 'multichoice-c' && !isGiven(value) ? [] : value,
      isEmpty: false,
      hasError: false,
    };
  }

  /** The answers in a form. */
  getPageItemsResponses(items: AddonModFeedbackFormItem[]): AddonModFeedbackAnswers {
    return Object.fromEntries(items.filter(isQuestion).map(({ id, value }) => [id, value]));
  }

  /** The form with marks where something is missing or wrong. */
  checkItems(items: AddonModFeedbackFormItem[]): AddonModFeedbackFormItem[] {
    return items.map((item) => {
      const fault = faultOf(item, item.value);

      return { ...item, isEmpty: fault === 'missing', hasError: fault === 'invalid' };
    });
  }

  /** Which numbers a question takes: " [1, 5]". */
  describeRange({ rangefrom, rangeto }: AddonModFeedbackItem): string {
    const bounds = [rangefrom, rangeto].filter((bound) => bound !== undefined);

    return bounds.length ? `[${bounds.join(', ')}]` : '';
  }

  /** What somebody has answered, as markup, for when the site has refused it. */
  describeAnswers(items: AddonModFeedbackFormItem[]): string {
    return items
      .filter(({ typ, value }) => typ !== 'captcha' && isGiven(value))
      .map(({ name, value, choices = [] }) => {
        const chosen = choices.filter((choice) => [value].flat().includes(choice.value));
        const answer = chosen.map(({ label }) => label).join(', ') || writePlainText(String(value));

        return `<p><strong>${name}</strong></p><p>${answer}</p>`;
      })
      .join('');
  }
}

export const AddonModFeedbackHelper = makeSingleton(AddonModFeedbackHelperProvider);
