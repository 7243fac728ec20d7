import { CoreText } from '@/services/text/text';

/** Whether two pieces of markup say the same. Sites have their own ways to write what they are sent. */
export const haveSameWords = (one: string, other: string): boolean =>
  wordsOf(one) === wordsOf(other);

const wordsOf = (markup: string) => CoreText.cleanTags(markup).replace(/\s/g, '');
