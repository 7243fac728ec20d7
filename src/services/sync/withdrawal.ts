import { Translate } from '@/services/lang/translate';
import { requireGone } from '@/services/sites/failures';
import type { SiteDone, SiteFunctionName } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { getWriteOutcome } from '@/services/sites/write-outcome';
import { CoreUtils } from '@/services/util/utils';
import type { CoreOfflineWork, CoreSending } from './offline-work';
import type { WriteStep } from './write-journal';

/** What somebody has given up while the site may have it already. */
export interface GivenUpWork<Data = unknown> {
  /** The name of its work. */
  kind: string;
  /** That of the thing, and when it was written first. */
  id: string;
  created: number;
  /** Whether it was to make something new, rather than to change what the site had. */
  isNew: boolean;
  data: Data;
  /** What is known of the tries to send it. */
  steps: (WriteStep | null)[];
}

interface Withdrawn {
  /** The site's id of what was deleted there. */
  itemId?: number;
  /** Whether the site has taken it, and it stays there. */
  isLate?: boolean;
}

/** The name of all withdrawals. They wait with what the others of their group are synchronised with. */
export const WITHDRAWAL = { name: 'core_withdrawal' };

/** Whether there is anything to take back. */
export const mayHaveArrived = ({ steps, isNew }: GivenUpWork): boolean =>
  steps.some((step) => step && (isNew || !step.outcome || step.change));

/**
 * Takes back what another work has sent without an answer: whatever is still on its way can't arrive any more, and what the
 * site has made of it already is deleted there.
 */
export function withdrawalOf<Data, Answer>(
  work: CoreOfflineWork<Data, Answer>,
): CoreOfflineWork<GivenUpWork<Data>, Withdrawn> {
  return {
    ...WITHDRAWAL,
    getRemark: ({ isLate }) => (isLate ? Translate.instant('core.givenuptoolate') : undefined),
    updateAnswers: async ({ answer: { itemId: id }, ...sent }) =>
      id && work.deletion?.updateAnswers?.({ ...sent, id }),
    async send({ data: { isNew, steps, ...given }, ...sending }) {
      const { wasDone, created } = await withdrawWrites(sending.site, steps);
      if (!isNew || !created) {
        return { isLate: wasDone };
      }
      try {
        return await takeBack(work, created.answer as Answer, { ...sending, ...given }, steps[0]!);
      } catch (error) {
        // Somebody may have answered it, or the time for that is over.
        return CoreUtils.isWebServiceError(error) ? { isLate: true } : Promise.reject(error);
      }
    },
  };
}

type Write = (name: SiteFunctionName, params: object) => Promise<SiteDone>;

async function takeBack<Data, Answer>(
  work: CoreOfflineWork<Data, Answer>,
  answer: Answer,
  sending: CoreSending<Data>,
  { function: made }: WriteStep,
): Promise<Withdrawn> {
  const { deletion } = work;
  const itemId = deletion && Number(work.getItemId?.(answer, sending.id));
  if (itemId) {
    const write = sending.write as unknown as Write;
    await requireGone(write(deletion.function, { [deletion.idName]: itemId }));
    return { itemId };
  }
  if (!work.takeBack) {
    return { isLate: true };
  }
  await work.takeBack(answer, sending);
  // What tells of it has the same beginning, as in "mod_forum_add_discussion" and "mod_forum_get_forum".
  const [part] = /^[^_]+_[^_]+_/.exec(made)!;
  await CoreUtils.ignoreErrors(sending.site.invalidateRelatedAnswers(part));

  return {};
}

/** From now on, none of the writes arrives. Tells whether the site has done one of those without an answer, and the first one. */
async function withdrawWrites(
  site: CoreSite,
  steps: (WriteStep | null)[],
): Promise<{ wasDone: boolean; created?: { answer: unknown } }> {
  const outcomes = await Promise.all(
    steps.map((step) => {
      const open = step?.outcome ? step.change : step;
      return open && getWriteOutcome(site, open.key);
    }),
  );
  const [first] = outcomes;

  return {
    wasDone: outcomes.some((outcome) => outcome?.done),
    created: steps[0]?.outcome ?? (first?.done ? first : undefined),
  };
}
