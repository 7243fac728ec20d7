import {
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  type AddonModFeedbackItemType,
  isQuestion,
} from '../../src/activities/feedback/feedback-rules.contract.ts';
import type { Text } from '../core/text.ts';

export interface Feedback {
  id: number;
  items: Item[];
  /** What students are told at the end; markup. */
  afterwards?: Text;
  /** Where they go on: an address in the site. */
  next?: string;
  autonumbering?: boolean;
  isAnonymous?: boolean;
  /** Whether people may answer again and again. */
  isRepeatable?: boolean;
  /** Whether students see what all have answered, once they have. */
  isPublished?: boolean;
  timeopen?: number;
  timeclose?: number;
}

export interface Item extends Pick<
  AddonModFeedbackItem,
  'length' | 'rangefrom' | 'rangeto' | 'display'
> {
  typ: AddonModFeedbackItemType;
  /** Markup. */
  name?: Text;
  content?: Text;
  isRequired?: boolean;
  choices?: Text[];
  /** Asked only of those who have chosen this at another item; both count from 0. */
  dependsOn?: [item: number, choice: number];
}

/** What somebody has answered. */
export interface Response {
  /** Made up by who began it. */
  key: string;
  feedback: number;
  /** Gone once an anonymous one is completed. */
  userid?: number;
  answers: AddonModFeedbackAnswers;
  page: number;
  /** In seconds; 0 for an anonymous one. */
  completed?: number;
}

/** The same for everybody who opens it, and tells nothing of the order in which they came. */
export const numberOf = ({ key }: Response): number =>
  1 + Number.parseInt(key.replaceAll('-', '').slice(0, 7), 16);

export const itemId = (feedback: number, index: number): number => feedback * 100 + index;

/** The items as their rules take them, in one language. Choices have their number as value, from 1. */
export function itemsOf(
  { id: feedback, items }: Feedback,
  say: (text: Text) => string,
  captchaKey: string,
): AddonModFeedbackItem[] {
  let number = 0;

  return items.map((item, index) => {
    const { typ, name = '', content, choices, dependsOn, isRequired } = item;
    const { length, rangefrom, rangeto, display } = item;
    const record: AddonModFeedbackItem = {
      ...{ typ, length, rangefrom, rangeto, display },
      id: itemId(feedback, index),
      name: say(name),
      itemnumber: 0,
      required: !!isRequired,
      dependitem: dependsOn ? itemId(feedback, dependsOn[0]) : 0,
      dependvalue: dependsOn ? String(dependsOn[1] + 1) : '',
      content: content && say(content),
      choices: choices?.map((label, at) => ({ value: String(at + 1), label: say(label) })),
      captcha: typ === 'captcha' ? { recaptchapublickey: captchaKey } : undefined,
    };
    return { ...record, itemnumber: isQuestion(record) ? ++number : 0 };
  });
}
