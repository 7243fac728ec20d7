import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { endOf } from '../event';
import { DELETION, EVENT } from './offline';

/**
 * What the site has taken since it was asked for an answer. The function puts it into the events of a period, in seconds, as
 * they stand in that answer.
 */
export async function findSentEvents(
  answer: object,
  siteId: string,
): Promise<
  (events: AddonCalendarEventRecord[], from: number, to: number) => AddonCalendarEventRecord[]
> {
  // Each day, month and list has its own answer.
  const tellsAll = () => false;
  const [written, deletions] = await Promise.all([
    CoreOfflineSend.getShown(EVENT, siteId, undefined, answer, tellsAll),
    CoreOfflineSend.getShown(DELETION, siteId, undefined, answer, tellsAll),
  ]);
  const sent = written.flatMap(({ isSent, formerAnswer }) =>
    isSent ? (formerAnswer as AddonCalendarEventRecord) : [],
  );
  const isGone = ({ id, repeatid }: AddonCalendarEventRecord) =>
    deletions.some(
      (entry) =>
        entry.isSent &&
        (Number(entry.id) === id ||
          (entry.data.repeat && !!repeatid && entry.data.repeatid === repeatid)),
    );

  return (events, from, to) => {
    const isHere = (event: AddonCalendarEventRecord) =>
      event.timestart < to && endOf(event) >= from;
    const others = events.filter(({ id }) => !sent.some((event) => event.id === id));

    return sent.length || deletions.length
      ? [...others, ...sent.filter(isHere)]
          .filter((event) => !isGone(event))
          .sort((one, other) => one.timestart - other.timestart)
      : events;
  };
}
