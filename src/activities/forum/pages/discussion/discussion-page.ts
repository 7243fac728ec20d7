import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  OnInit,
  signal,
  untracked,
} from '@angular/core';
import type { Params } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreCourseUnsentWorkComponent } from '@/course/module/unsent-work';
import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { listen } from '@/services/events/events';
import { focusForReading, HEADINGS, isFocusLost } from '@/services/navigation/focus-place';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CorePageWithPlaces } from '@/services/navigation/places';
import type { CorePageWithOwner } from '@/services/navigation/way-back';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { showSyncing } from '@/services/sync/show-sending';
import { endsSoon } from '@/services/sync/patience';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreRatingProvider } from '@/social/rating/rating';
import { RATING, setOfKey } from '@/social/rating/rating-offline';
import { CoreRatingSyncProvider } from '@/social/rating/rating-sync';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import type { BegunWork } from '@/ui/item-editor/item-draft';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import {
  type AddonModForumDiscussionOption,
  getDiscussionOptions,
} from '../../components/discussion-options';
import { AddonModForumPostComponent } from '../../components/post/post';
import { AddonModForumPostFormComponent } from '../../components/post/post-form';
import { AddonModForumPostFormData } from '../../components/post/writing';
import { AddonModForumDiscussionsSource } from '../../components/index/discussions-source';
import { ADDON_MOD_FORUM_PAGE_NAME, AddonModForum } from '../../forum-service';
import { type AddonModForumReply, AddonModForumSync } from '../../forum-sync';
import type { AddonModForumDiscussionRecord } from '../../forum.contract';
import { readPostsOrder, storePostsOrder } from './posts-order';
import { canReply, readDiscussion, type ShownDiscussion } from './shown-discussion';
import {
  type AddonModForumPostsOrder,
  arrangeThread,
  type Thread,
  type ThreadReply,
} from './thread';

const { CACHE_FIRST } = CoreSitesReadingStrategy;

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
    CoreRefreshMenuComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumDiscussionPage
  extends CoreActivityItemPage<ShownDiscussion>
  implements CorePageWithInput, CorePageWithOwner, CorePageWithPlaces, OnInit
{
  readonly provider = AddonModForum;
  readonly beside = new CoreBesideActivityList(AddonModForumDiscussionsSource);
  readonly discussionId = CoreNavigator.getRouteNumberParam('discussionId') ?? 0;
  readonly order = signal<AddonModForumPostsOrder>('nested');

  /** What the list knows of it, until it was read. */
  protected readonly listed =
    CoreNavigator.getRouteParam<AddonModForumDiscussionRecord>('discussion');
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
    forumId: this.content()!.forum!.id,
    discussionId: this.discussionId,
  }));
  protected readonly thread = computed(() => this.arrange());
  /** The reply that somebody is changing before the site has it. Its form says what has become of it. */
  private readonly openReply = computed(() => {
    const { state, isStored, id } = this.writing.editor;

    return state() !== 'closed' && isStored() ? id() : undefined;
  });
  /** Whether something that waits in the forum is told above this discussion. */
  protected readonly isOwnWork = computed(() => {
    const openReply = this.openReply();

    return ({ work, entry }: BegunWork) =>
      work === RATING
        ? setOfKey(entry.group).itemSetId === this.discussionId
        : (entry.data as Partial<AddonModForumReply>).discussionid === this.discussionId &&
          entry.id !== openReply;
  });
  protected readonly syncService = AddonModForumSync;
  protected readonly isReading = signal(false);
  /** How many show at once. Others wait until they come near the screen. */
  protected readonly repliesAtOnce = signal(3);
  /** A long discussion shows its beginning before the rest is there. */
  protected readonly repliesThere = signal(10);
  protected readonly isOnline = CoreNetwork.online;
  protected readonly canReply = canReply;
  protected externalUrl = '';

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Where the page is to be scrolled to once that post is there. */
  private target =
    CoreNavigator.getRouteNumberParam('postId') ?? CoreNavigator.getRouteNumberParam('parent');
  private isViewLogged = false;
  /** What the first look has asked the site for is new enough for the second. */
  private opened?: number = nextMoment();
  private readonly orderKnown = this.readOrder();

  constructor() {
    super();
    listen(
      [CoreRatingProvider.RATING_SAVED_EVENT, CoreRatingSyncProvider.SYNCED_EVENT],
      () => this.tellOfRatings(),
      this.siteId,
    );
    effect(() => {
      const { replies } = this.thread();
      untracked(() => this.goToTarget(replies));
    });
  }

  override async ngOnInit(): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    if (site.shouldDisplayInformativeLinks()) {
      this.externalUrl = site.createSiteUrl('/mod/forum/discuss.php', { d: this.discussionId });
    }
    await super.ngOnInit();
  }

  canLeave(): Promise<boolean> {
    return this.writing.editor.canLeave();
  }

  getOwnerParams(): Params | undefined {
    const forum = this.content()?.forum;

    return forum && { courseId: forum.course, cmId: forum.cmid };
  }

  /** Where a link leads that stands in one of the posts. */
  showPlace(path: string, { postId, parent }: CoreRouteParams): boolean {
    const isHere = path === `${ADDON_MOD_FORUM_PAGE_NAME}/discussion/${this.discussionId}`;
    const target = (postId ?? parent) as number | undefined;
    if (isHere && target) {
      void this.follow(target, parent !== undefined);
    }

    return isHere;
  }

  /** Shows the post of a link; with those that answer it below, where the link is about all of them. */
  private async follow(postId: number, isBranch: boolean): Promise<void> {
    await this.orderKnown;
    if (isBranch) {
      this.order.set('nested');
    }
    await this.tellIfMissing(this.show(postId));
  }

  /** Nobody waits for a post that isn't there. Whether it is gone, only the site can tell. */
  private async tellIfMissing(reading: Promise<unknown>): Promise<void> {
    const hasEnded = await endsSoon(reading);
    const { target } = this;
    if (!target || this.content()?.posts.some(({ id }) => id === target)) {
      return;
    }
    const isOnSite = hasEnded ? await this.isOnSite(target) : undefined;
    if (isOnSite) {
      await this.show(target);
      return;
    }
    // Whoever has gone elsewhere wouldn't know which post is meant.
    if (this.element.getClientRects().length) {
      const message =
        isOnSite === false ? 'addon.mod_forum.linkedpostgone' : 'addon.mod_forum.linkedpostnothere';
      void CoreToasts.show({ message, translateMessage: true });
    }
    // A late answer may still bring it. After that, nobody is taken away from what they read.
    await CoreUtils.ignoreErrors(reading);
    if (this.target === target) {
      this.target = undefined;
    }
  }

  /** Nothing when the site can't be asked. */
  private async isOnSite(postId: number): Promise<boolean | undefined> {
    const { discussionId, cmId, siteId } = this;
    const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
    try {
      const options = { cmId, siteId, readingStrategy };
      const { posts } = await AddonModForum.getDiscussionPosts(discussionId, options);

      return posts.some(({ id }) => id === postId);
    } catch (error) {
      return CoreUtils.isWebServiceError(error) ? false : undefined;
    }
  }

  /** Reads what is stored at once, then what the site has. */
  protected async fetchContent(
    _refresh?: boolean,
    strategy = this.isViewLogged ? { askedSince: this.opened ?? nextMoment() } : CACHE_FIRST,
  ): Promise<ShownDiscussion> {
    const former = this.content();
    const { discussionId, cmId, siteId } = this;
    if (strategy !== CACHE_FIRST) {
      this.opened = undefined;
    }
    try {
      const [content] = await Promise.all([
        readDiscussion({ discussionId, cmId, siteId }, strategy, former),
        this.orderKnown,
        this.writing.findBegun(siteId),
      ]);

      return content;
    } catch (error) {
      if (former && CoreUtils.isWebServiceError(error)) {
        return { ...former, refusal: CoreDomUtils.getErrorMessage(error) };
      }
      throw error;
    }
  }

  protected override async afterLoad(): Promise<void> {
    const hasNew = this.content()!.posts.some(({ unread }) => unread);
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      await CoreWait.wait(SETTLE_MS);
      this.repliesThere.set(Infinity);
      this.logView();
      const reading = this.loadAgain();
      void this.tellIfMissing(reading);
      await reading;
    } else if (!hasNew) {
      return;
    }
    const { forum, posts } = this.content()!;
    if (forum) {
      await CoreUtils.ignoreErrors(
        AddonModForum.logDiscussionView(this.discussionId, forum, posts),
      );
    }
  }

  protected override async invalidateContent(): Promise<void> {
    const forum = this.content()?.forum;
    if (forum) {
      await AddonModForum.invalidateContent(forum.cmid, forum.course, this.siteId);
    }
  }

  /** What waits goes first, so that the refresh shows it. */
  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.sync());
    await super.refresh(refresher);
  }

  protected async readFromMenu(closeMenu: () => void): Promise<void> {
    this.isReading.set(true);
    await this.refresh();
    this.isReading.set(false);
    closeMenu();
  }

  protected readonly synchronize = async (): Promise<void> => {
    await showSyncing(this.sync());
    await this.loadAgain();
  };

  protected async changeOrder(order: AddonModForumPostsOrder): Promise<void> {
    this.order.set(order);
    void this.element.querySelector('ion-content')?.scrollToTop();
    await storePostsOrder(order, this.siteId);
  }

  protected get options(): AddonModForumDiscussionOption[] {
    const { discussion, forum } = this.content() ?? {};

    return discussion && forum ? getDiscussionOptions(forum.id, discussion) : [];
  }

  /** Whom a reply answers, where its place doesn't tell. */
  protected answeredBy({ parent, level }: ThreadReply): string | undefined {
    const isClear =
      !parent?.parentid || (this.order() === 'nested' && level > 0 && level <= DEEPEST_PLACE);

    return isClear ? undefined : parent.author.fullname;
  }

  /** Somebody else may have deleted the post that is being answered. */
  protected get isPostGone(): boolean {
    const { post } = this.writing;

    return !!post && !this.content()?.posts.some(({ id }) => id === post.id);
  }

  /** Scrolls to a post, now or when it comes. */
  protected async show(postId: number): Promise<void> {
    this.target = postId;
    this.goToTarget(this.thread().replies);
    await this.loadAgain();
  }

  protected async leave(): Promise<void> {
    await this.beside.leave();
  }

  private async readOrder(): Promise<void> {
    const isForBranch = CoreNavigator.getRouteNumberParam('parent') !== undefined;
    this.order.set(isForBranch ? 'nested' : await readPostsOrder(this.siteId));
  }

  private arrange(): Thread {
    const { posts = [], forum } = this.content() ?? {};
    const { startingPost, replies } = arrangeThread(posts, this.order());
    if (forum?.type !== 'single' || !startingPost) {
      return { startingPost, replies };
    }

    // The forum itself has written it.
    return { startingPost: { ...startingPost, author: { id: startingPost.author.id } }, replies };
  }

  private goToTarget(replies: ThreadReply[]): void {
    const { target } = this;
    if (target && this.content()?.posts.some(({ id }) => id === target)) {
      // What stands above it has its height then.
      const place = replies.findIndex(({ post }) => post.id === target);
      this.repliesAtOnce.update((count) => Math.max(count, place + 3));
      this.repliesThere.set(Infinity);
      void this.scrollTo(target);
      this.target = undefined;
    }
  }

  private async scrollTo(postId: number): Promise<void> {
    const find = () => this.element.querySelector<HTMLElement>(`#addon-mod_forum-post-${postId}`);
    await CoreWait.waitFor(() => !!find()?.getClientRects().length, { timeout: 3000 });
    // Texts and pictures may still be on their way.
    for (const delay of [0, 100, 400]) {
      await CoreWait.wait(delay);
      find()?.scrollIntoView({ block: 'start' });
    }
    // Who uses a screen reader reads on there, too, unless they have gone on to a control.
    const post = find();
    if (post && (isFocusLost() || document.activeElement!.matches(HEADINGS))) {
      focusForReading(post);
    }
  }

  private async sync(): Promise<void> {
    const forum = this.content()?.forum;
    if (forum) {
      await AddonModForumSync.syncActivity(forum.id, this.siteId, true);
    }
  }

  /** Ratings are work in the forum, too: the page and its notice read again. */
  private tellOfRatings(): void {
    const forum = this.content()?.forum;
    if (forum) {
      AddonModForumSync.announce(forum.id, this.siteId);
    }
  }

  private logView(): void {
    const { discussionId } = this;
    const { discussion, forum } = this.content()!;
    const post = CoreNavigator.getRouteNumberParam('postId');
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_forum_view_forum_discussion',
      name: discussion.name,
      data: { id: discussionId, forumid: forum?.id ?? 0, category: 'forum' },
      url: `/mod/forum/discuss.php?d=${discussionId}${post ? `#p${post}` : ''}`,
    });
  }
}
