import { CoreToasts } from '@/services/dialogs/toasts';
import { AddonModForumHelper } from '../forum-helper';
import type { AddonModForumDiscussionRecord } from '../forum.contract';

/** Something that people can do with a discussion, as an entry of a menu. */
export interface AddonModForumDiscussionOption {
  /** The key of its name. */
  text: string;
  icon: string;
  /** Whether it undoes what the icon stands for. */
  isSlashed: boolean;
  priority: number;
  run(): Promise<void>;
}

/** What the person may do with a discussion. Everything needs a connection, and says so. */
export function getDiscussionOptions(
  forumId: number,
  discussion: AddonModForumDiscussionRecord,
): AddonModForumDiscussionOption[] {
  const { discussion: id, locked, pinned, starred, canlock, canpin, canfavourite } = discussion;
  const change = async (
    isDone: Promise<boolean>,
    state: Partial<AddonModForumDiscussionRecord>,
    message: string,
  ) => {
    if (await isDone) {
      Object.assign(discussion, state);
      void CoreToasts.show({ message, translateMessage: true });
    }
  };
  const lock = {
    text: locked ? 'addon.mod_forum.unlockdiscussion' : 'addon.mod_forum.lockdiscussion',
    icon: locked ? 'fas-unlock' : 'fas-lock',
    isSlashed: false,
    priority: 300,
    run: () =>
      change(
        AddonModForumHelper.setLockState(forumId, id, !locked),
        { locked: !locked },
        'addon.mod_forum.lockupdated',
      ),
  };
  const pin = {
    text: pinned ? 'addon.mod_forum.unpindiscussion' : 'addon.mod_forum.pindiscussion',
    icon: 'fas-map-pin',
    isSlashed: pinned,
    priority: 250,
    run: () =>
      change(
        AddonModForumHelper.setPinState(forumId, id, !pinned),
        { pinned: !pinned },
        'addon.mod_forum.pinupdated',
      ),
  };
  const favourite = {
    text: starred ? 'addon.mod_forum.removefromfavourites' : 'addon.mod_forum.addtofavourites',
    icon: 'fas-star',
    isSlashed: starred,
    priority: 200,
    run: () =>
      change(
        AddonModForumHelper.toggleFavouriteState(forumId, id, !starred),
        { starred: !starred },
        'addon.mod_forum.favouriteupdated',
      ),
  };

  return [
    ...(canlock ? [lock] : []),
    ...(canpin ? [pin] : []),
    ...(canfavourite ? [favourite] : []),
  ];
}
