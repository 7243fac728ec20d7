import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { parseMarkup } from '@/ui/rich-text-editor/parse-markup';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import type { AddonModLessonStudent } from './lesson.contract';
import type { AddonModLessonGiven, AddonModLessonPageData } from './lesson-rules.contract';

/** A way on from a content page. */
export interface AddonModLessonPageButton {
  id: string;
  /** Markup. */
  content: string;
  /** What a tap on it sends. */
  data: AddonModLessonGiven;
}

/** A link that came as markup; without an address, it shows as it came. */
export interface AddonModLessonActivityLink {
  formatted: boolean;
  label: string;
  href: string;
}

/** An answer in a report; all texts but `value` and `buttonText` are markup. */
export interface AddonModLessonShownAnswer {
  buttonText?: string;
  isCheckbox?: boolean;
  isText?: boolean;
  isSelect?: boolean;
  checked?: boolean;
  name?: string;
  highlight?: boolean;
  value?: string;
  content: string;
  /** Says that it is right. */
  successBadge?: string;
}

/** Reads the markup in which sites give lessons, for the screens. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonHelperProvider {
  /** The page without its buttons. */
  getPageContentsFromPageData({
    pagecontent,
  }: Pick<AddonModLessonPageData, 'pagecontent'>): string {
    const page = parseMarkup(pagecontent);
    page.querySelectorAll('form').forEach((form) => form.remove());

    return page.innerHTML.trim();
  }

  getPageButtonsFromHtml(html: string): AddonModLessonPageButton[] {
    return [...parseMarkup(html).querySelectorAll<HTMLButtonElement>('form button[value]')].map(
      ({ value, innerHTML }) => ({
        id: `addon-mod_lesson-button-${value}`,
        content: innerHTML,
        data: { answerids: [Number(value)] },
      }),
    );
  }

  /** What somebody has answered, as markup, for when the site has refused it. */
  describeAnswer(
    { page, pagecontent }: Pick<AddonModLessonPageData, 'page' | 'pagecontent'>,
    { answerids = [], matches = {}, text = '' }: AddonModLessonGiven,
  ): string {
    const { type, options = [], matches: all = [] } = page!;
    if (type === 'essay') {
      return text;
    }
    const lines =
      type === 'content'
        ? this.getPageButtonsFromHtml(pagecontent)
            .filter(({ data }) => data.answerids?.[0] === answerids[0])
            .map(({ content }) => content)
        : options
            .filter(({ id }) => answerids.includes(id) || matches[id])
            .map(({ id, text: option }) =>
              [option, writePlainText(all.find((match) => match.id === matches[id])?.text ?? '')]
                .filter(Boolean)
                .join(' → '),
            );

    return lines.map((line) => `<p>${line}</p>`).join('') || writePlainText(text);
  }

  formatActivityLink(html: string): AddonModLessonActivityLink {
    const link = parseMarkup(html).querySelector('a');
    const href = link?.getAttribute('href') ?? '';
    const label = link?.textContent.trim() ?? '';

    return { formatted: !!(href && label), label, href };
  }

  /** Tells the retakes of a student apart. They count from 0, people from 1. */
  getRetakeLabel({
    try: number,
    grade,
    timestart,
    end,
  }: AddonModLessonStudent['attempts'][0]): string {
    const date = CoreTimeUtils.userDate((end ?? timestart) * 1000, 'core.strftimedatetimeshort');
    const result =
      end === undefined
        ? Translate.instant('addon.mod_lesson.notcompleted')
        : grade === undefined
          ? ''
          : Translate.instant('core.percentagenumber', { $a: Math.round(grade) });

    return [`${number + 1}`, date, result].filter(Boolean).join(' · ');
  }

  /** The button that somebody has pressed, and where it has led. */
  getContentPageAnswerDataFromHtml(html: string): AddonModLessonShownAnswer {
    const answer = parseMarkup(html);
    const button = answer.querySelector('button');
    button?.remove();

    return { buttonText: button?.textContent.trim() ?? '', content: answer.innerHTML.trim() };
  }

  getQuestionPageAnswerDataFromHtml(html: string): AddonModLessonShownAnswer {
    const answer = parseMarkup(html);
    const field = answer.querySelector<HTMLInputElement>('input');
    const select = answer.querySelector('select');
    const label = answer.querySelector('label');
    const content = label?.innerHTML ?? '';
    if (select) {
      const value = select.selectedOptions[0]?.textContent.trim();
      return { isSelect: true, content, value };
    }
    if (!field) {
      return { content: html };
    }

    return ['checkbox', 'radio'].includes(field.type)
      ? {
          isCheckbox: true,
          checked: field.defaultChecked,
          name: field.name,
          highlight: label?.classList.contains('highlight'),
          content,
          successBadge: answer.querySelector('.badge')?.textContent.trim(),
        }
      : { isText: true, content, value: field.defaultValue };
  }
}

export const AddonModLessonHelper = makeSingleton(AddonModLessonHelperProvider);
