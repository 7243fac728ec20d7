import { toMarkup } from '@/services/text/typed-text';
import type { CoreMessageData } from '@/ui/message/message';
import type { AddonModChatMessage } from './chat.contract';

/** How somebody tells what they do: "/me waves". */
const DOING = /^\/me\s+(.+)/s;

/** A message as people see it in the talk. */
export interface AddonModChatShownMessage extends AddonModChatMessage, CoreMessageData {
  /** What was typed, as markup. */
  text: string;
  /** What the sender does, as markup, where the message tells that. */
  doing?: string;
  /** Whether it's the first of its day. */
  showDate: boolean;
  /** Whether it's a remark in one line, not a bubble. */
  special: boolean;
}

/** Puts messages into their order: who says several things in a row is named once. */
export function formatMessages(messages: AddonModChatMessage[]): AddonModChatShownMessage[] {
  const shown = messages.map((message, index) => {
    const doing = DOING.exec(message.message)?.[1];

    return {
      ...message,
      text: toMarkup(message.message),
      doing: doing && toMarkup(doing),
      showDate: !index || dayOf(message) !== dayOf(messages[index - 1]),
      special: message.system || message.beep !== undefined || doing !== undefined,
    };
  });
  const goesOn = (former?: (typeof shown)[number], next?: (typeof shown)[number]) =>
    !!former &&
    !!next &&
    !former.special &&
    !next.special &&
    !next.showDate &&
    former.userid === next.userid;

  return shown.map((message, index) => ({
    ...message,
    showUserData: !goesOn(shown[index - 1], message),
    showTail: !goesOn(message, shown[index + 1]),
  }));
}

const dayOf = ({ timestamp }: AddonModChatMessage) => new Date(timestamp * 1000).toDateString();
