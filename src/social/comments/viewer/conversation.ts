import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { CoreMessageData } from '@/ui/message/message';
import type { CoreCommentsItem } from '../comments.contract';

/** A comment with its author, and how it shows among the others. */
export interface ShownComment extends CoreCommentsItem, CoreMessageData {
  fullname?: string;
  profileimageurl?: string;
  showDate: boolean;
  delete: boolean;
}

/** The comments in the order in which they were written, each once, with days and authors where they change. */
export function arrange(comments: CoreCommentsItem[]): ShownComment[] {
  const byId = new Map(comments.map((comment) => [comment.id, comment]));
  const sorted = [...byId.values()].sort((a, b) => a.timecreated - b.timecreated || a.id - b.id);
  const shown: ShownComment[] = [];
  for (const comment of sorted) {
    const previous = shown.at(-1);
    const showDate = !previous || dayOf(previous) !== dayOf(comment);
    const isOtherAuthor = previous?.userid !== comment.userid;
    shown.push({
      ...comment,
      showDate,
      showUserData:
        comment.userid !== CoreSites.getCurrentSiteUserId() && (isOtherAuthor || showDate),
      showTail: !previous || isOtherAuthor || previous.showDate,
      delete: !!comment.delete,
    });
  }

  return shown;
}

const dayOf = ({ timecreated }: CoreCommentsItem) =>
  CoreTimeUtils.getMidnightForTimestamp(timecreated);
