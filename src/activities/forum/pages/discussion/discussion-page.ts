import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
} from '@angular/core';
import type { Params } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreCourseUnsentWorkComponent } from '@/course/module/unsent-work';
import { CoreNetwork } from '@/platform/network';
import { inUiZone } from '@/platform/ui-zone';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CorePageWithOwner } from '@/services/navigation/way-back';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { haveSameWords } from '@/services/sync/same-words';
import { showSyncing } from '@/services/sync/show-sending';
import type { CoreUnsentWork } from '@/services/sync/sync-base';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreRatingProvider } from '@/social/rating/rating';
import { CoreRatingOffline, RATING, setOfKey } from '@/social/rating/rating-offline';
import { CoreRatingSyncProvider } from '@/social/rating/rating-sync';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import {
  type AddonModForumDiscussionOption,
  getDiscussionOptions,
} from '../../components/discussion-options';
import { AddonModForumPostComponent } from '../../components/post/post';
import { AddonModForumPostFormComponent } from '../../components/post/post-form';
import { AddonModForumPostFormData } from '../../components/post/writing';
import { AddonModForumDiscussionsSource } from '../../components/index/discussions-source';
import { AddonModForumHelper, type AddonModForumShownPost } from '../../forum-helper';
import { AddonModForumOffline } from '../../forum-offline';
import { AddonModForum } from '../../forum-service';
import { type AddonModForumReply, AddonModForumSync } from '../../forum-sync';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumPosts,
  AddonModForumRecord,
} from '../../forum.contract';
import { readPostsOrder, storePostsOrder } from './posts-order';
import {
  type AddonModForumPostsOrder,
  arrangeThread,
  type Thread,
  type ThreadReply,
} from './thread';

const { CACHE_FIRST, SERVER_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;

/** From this level on, the place of a reply doesn't tell any more whom it answers. */
const DEEPEST_PLACE = 4;
/** Until people see the beginning of the discussion. */
const SETTLE_MS = 100;

/** A discussion: its first post, the replies, and what somebody writes there. */
@Component({
  selector: 'page-addon-mod-forum-discussion',
  templateUrl: './discussion-page.html',
  styleUrl: './discussion-page.scss',
  imports: [
    AddonModForumPostComponent,
    AddonModForumPostFormComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCourseUnsentWorkComponent,
    CoreItemComponent,
    CoreNoticeComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumDiscussionPage
  extends CoreActivityItemPage
  implements CorePageWithInput, CorePageWithOwner, OnInit, OnDestroy
{
  readonly provider = AddonModForum;
  readonly beside = new CoreBesideActivityList(AddonModForumDiscussionsSource);
  readonly discussionId = CoreNavigator.getRouteNumberParam('discussionId') ?? 0;
  discussion = CoreNavigator.getRouteParam<AddonModForumDiscussionRecord>('discussion');
  forum?: AddonModForumRecord;
  thread: Thread = { replies: [] };
  ratingInfo?: CoreRatingInfo;
  order: AddonModForumPostsOrder = 'nested';

  protected readonly orders = [
    {
      order: 'flat-oldest' as const,
      text: 'addon.mod_forum.modeflatoldestfirst',
      icon: 'fas-arrow-down',
      priority: 500,
    },
    {
      order: 'flat-newest' as const,
      text: 'addon.mod_forum.modeflatnewestfirst',
      icon: 'fas-arrow-up',
      priority: 450,
    },
    {
      order: 'nested' as const,
      text: 'addon.mod_forum.modenested',
      icon: 'fas-right-left',
      priority: 400,
    },
  ];
  protected readonly writing = new AddonModForumPostFormData(() => ({
    forumId: this.forum!.id,
    discussionId: this.discussionId,
  }));
  /** What was new when the page was opened stays marked, though the site knows that it was read. */
  protected readonly unread = new Set<number>();
  protected hasUnsent = false;
  protected availabilityMessage = '';
  /** Why the site doesn't show the discussion any more, such as when somebody has deleted it. */
  protected refusal = '';
  /** In some forums, people see the answers of others once they have written their own. */
  protected mustAnswerFirst = false;
  /** Whether something that waits in the forum belongs to this discussion. */
  protected readonly isOwnWork = ({ work, entry }: CoreUnsentWork) =>
    work === RATING
      ? setOfKey(entry.group).itemSetId === this.discussionId
      : (entry.data as Partial<AddonModForumReply>).discussionid === this.discussionId;
  protected readonly syncService = AddonModForumSync;
  protected isReading = false;
  /** How many show at once. Others wait until they come near the screen. */
  protected repliesAtOnce = 3;
  /** A long discussion shows its beginning before the rest is there. */
  protected repliesThere = 10;
  protected isOnline = CoreNetwork.isOnline();
  protected externalUrl = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly latest = new CoreLatest();
  private posts: AddonModForumShownPost[] = [];
  /** Where the page is to be scrolled to once that post is there. */
  private target =
    CoreNavigator.getRouteNumberParam('postId') ?? CoreNavigator.getRouteNumberParam('parent');
  private isViewLogged = false;
  private readonly orderKnown = this.readOrder();

  private readonly observers = [
    CoreRatingProvider.RATING_SAVED_EVENT,
    CoreRatingSyncProvider.SYNCED_EVENT,
  ].map((name) => CoreEvents.on(name, () => this.tellOfRatings(), this.siteId));
  private readonly network = CoreNetwork.onChange()
    .pipe(inUiZone)
    .subscribe(() => (this.isOnline = CoreNetwork.isOnline()));

  override async ngOnInit(): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    if (site.shouldDisplayInformativeLinks()) {
      this.externalUrl = site.createSiteUrl('/mod/forum/discuss.php', { d: this.discussionId });
    }
    await super.ngOnInit();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.observers.forEach((observer) => observer.off());
    this.network.unsubscribe();
  }

  canLeave(): Promise<boolean> {
    return this.writing.editor.canLeave();
  }

  /** Reads what is stored at once, then what the site has. */
  protected async fetchContent(): Promise<void> {
    const readingStrategy = this.isViewLogged ? SERVER_FIRST : CACHE_FIRST;
    try {
      const [content] = await Promise.all([
        this.latest.run(() => this.readContent(readingStrategy)),
        this.orderKnown,
        this.writing.findBegun(this.siteId),
      ]);
      Object.assign(this, content, { refusal: '' });
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) {
        this.refusal = CoreDomUtils.getErrorMessage(error) ?? '';
      }
      throw error;
    }
    if (this.isViewLogged) {
      // What is stored may have been read since.
      this.posts.filter(({ unread }) => unread).forEach(({ id }) => this.unread.add(id));
    }
    this.arrange();
  }

  protected override async afterLoad(): Promise<void> {
    const hasNew = this.posts.some(({ unread }) => unread);
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      await CoreWait.wait(SETTLE_MS);
      this.repliesThere = Infinity;
      this.logView();
      await this.loadAgain();
    } else if (!hasNew) {
      return;
    }
    const { discussionId, forum, posts } = this;
    if (forum) {
      await CoreUtils.ignoreErrors(AddonModForum.logDiscussionView(discussionId, forum, posts));
    }
  }

  protected override async invalidateContent(): Promise<void> {
    if (this.forum) {
      await AddonModForum.invalidateContent(this.forum.cmid, this.forum.course, this.siteId);
    }
  }

  /** What waits goes first, so that the refresh shows it. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.sync());
    await super.refresh(refresher);
  }

  protected async readFromMenu(closeMenu: () => void): Promise<void> {
    this.isReading = true;
    await (this.hasUnsent ? this.synchronize() : this.refresh());
    this.isReading = false;
    closeMenu();
  }

  protected async synchronize(): Promise<void> {
    await showSyncing(this.sync());
    await this.loadAgain();
  }

  protected async changeOrder(order: AddonModForumPostsOrder): Promise<void> {
    this.order = order;
    this.arrange();
    void this.element.querySelector('ion-content')?.scrollToTop();
    await storePostsOrder(order, this.siteId);
  }

  protected get options(): AddonModForumDiscussionOption[] {
    return this.discussion && this.forum
      ? getDiscussionOptions(this.forum.id, this.discussion)
      : [];
  }

  protected canReply({
    id,
    capabilities,
    isprivatereply,
    offline,
  }: AddonModForumShownPost): boolean {
    const isClosed =
      this.forum &&
      AddonModForumHelper.isCutoffDateReached(this.forum) &&
      !this.forum.access.cancanoverridecutoff;

    return (
      capabilities.reply &&
      !isprivatereply &&
      !offline &&
      !isClosed &&
      // One answer that waits is changed rather than followed by another.
      !this.posts.some((post) => post.offline?.parentid === id)
    );
  }

  /** Whom a reply answers, where its place doesn't tell. */
  protected answeredBy({ parent, level }: ThreadReply): string | undefined {
    const isClear =
      !parent?.parentid || (this.order === 'nested' && level > 0 && level <= DEEPEST_PLACE);

    return isClear ? undefined : parent.author.fullname;
  }

  /** Somebody else may have deleted the post that is being answered. */
  protected get isPostGone(): boolean {
    const { post } = this.writing;

    return !!post && !this.posts.some(({ id }) => id === post.id);
  }

  /** Scrolls to a post, now or when it comes. */
  protected async show(postId: number): Promise<void> {
    this.target = postId;
    await this.loadAgain();
  }

  protected async leave(): Promise<void> {
    await this.beside.leave();
  }

  private async readOrder(): Promise<void> {
    const isForBranch = CoreNavigator.getRouteNumberParam('parent') !== undefined;
    this.order = isForBranch ? 'nested' : await readPostsOrder(this.siteId);
  }

  private async readContent(readingStrategy: CoreSitesReadingStrategy) {
    const { siteId, discussionId } = this;
    const { posts, discussion, ratinginfo, cmid, forumid } = await this.readPosts(readingStrategy);
    const [forum, replies, hasRatings] = await Promise.all([
      CoreUtils.ignoreErrors(AddonModForum.getForum(cmid, { siteId, readingStrategy }), this.forum),
      AddonModForumOffline.getDiscussionReplies(forumid, discussionId, siteId),
      CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', cmid, discussionId, siteId),
    ]);
    const unsent = replies.map((reply) => AddonModForumHelper.convertOfflineReplyToOnline(reply));
    const me = CoreSites.getCurrentSiteUserId();
    const isWaiting = ({ author, parentid, message }: AddonModForumShownPost) =>
      author.id === me &&
      replies.some(
        (reply) =>
          reply.isUncertain && reply.parentid === parentid && haveSameWords(reply.message, message),
      );
    const all = keepUnchanged(this.posts, [...posts.filter((post) => !isWaiting(post)), ...unsent]);

    return {
      posts: all,
      discussion,
      forum,
      ratingInfo: ratinginfo,
      hasUnsent: !!replies.length || hasRatings,
      availabilityMessage: forum ? AddonModForumHelper.getAvailabilityMessage(forum) : '',
      mustAnswerFirst:
        forum?.type === 'qanda' &&
        !forum.access.canviewqandawithoutposting &&
        !all.some(({ author }) => author.id === me),
    };
  }

  getOwnerParams(): Params | undefined {
    return this.forum && { courseId: this.forum.course, cmId: this.forum.cmid };
  }

  /** What is stored serves while the site can't be reached, but not when the site refuses to show it. */
  private async readPosts(readingStrategy: CoreSitesReadingStrategy): Promise<AddonModForumPosts> {
    const { siteId, discussionId, cmId } = this;
    const read = (strategy: CoreSitesReadingStrategy) =>
      AddonModForum.getDiscussionPosts(discussionId, { cmId, siteId, readingStrategy: strategy });
    if (readingStrategy === CACHE_FIRST) {
      return read(CACHE_FIRST);
    }
    try {
      return await read(SERVER_ONLY);
    } catch (error) {
      return CoreUtils.isWebServiceError(error) ? Promise.reject(error) : read(CACHE_FIRST);
    }
  }

  private arrange(): void {
    this.thread = arrangeThread(this.posts, this.order);
    if (this.forum?.type === 'single' && this.thread.startingPost) {
      // The forum itself has written it.
      const { startingPost } = this.thread;
      this.thread.startingPost = { ...startingPost, author: { id: startingPost.author.id } };
    }
    if (this.target && this.posts.some(({ id }) => id === this.target)) {
      // What stands above it has its height then.
      const place = this.thread.replies.findIndex(({ post }) => post.id === this.target);
      this.repliesAtOnce = Math.max(this.repliesAtOnce, place + 3);
      this.repliesThere = Infinity;
      void this.scrollTo(this.target);
      this.target = undefined;
    }
  }

  private async scrollTo(postId: number): Promise<void> {
    const find = () => this.element.querySelector(`#addon-mod_forum-post-${postId}`);
    await CoreWait.waitFor(() => !!find()?.getClientRects().length, { timeout: 3000 });
    // Texts and pictures may still be on their way.
    for (const delay of [0, 100, 400]) {
      await CoreWait.wait(delay);
      find()?.scrollIntoView({ block: 'start' });
    }
  }

  private async sync(): Promise<void> {
    if (this.forum) {
      await AddonModForumSync.syncActivity(this.forum.id, this.siteId, true);
    }
  }

  /** Ratings are work in the forum, too: the page and its notice read again. */
  private tellOfRatings(): void {
    if (this.forum) {
      AddonModForumSync.announce(this.forum.id, this.siteId);
    }
  }

  private logView(): void {
    const { discussionId, discussion, forum } = this;
    const post = CoreNavigator.getRouteNumberParam('postId');
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_forum_view_forum_discussion',
      name: discussion?.name ?? forum?.name ?? '',
      data: { id: discussionId, forumid: forum?.id ?? 0, category: 'forum' },
      url: `/mod/forum/discuss.php?d=${discussionId}${post ? `#p${post}` : ''}`,
    });
  }
}

/** What hasn't changed isn't drawn anew, so that a sound or a film goes on while the page reads again. */
function keepUnchanged(
  former: AddonModForumShownPost[],
  posts: AddonModForumShownPost[],
): AddonModForumShownPost[] {
  const known = new Map(former.map((post) => [JSON.stringify(post), post]));

  return posts.map((post) => known.get(JSON.stringify(post)) ?? post);
}
