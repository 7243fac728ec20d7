import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  OnDestroy,
  OnInit,
  signal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';

import { CoreEntryBadgeComponent } from '@/mainmenu/entry-badge';
import { CoreCourses } from '@/services/course/courses';
import {
  CoreUserDelegate,
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser, USER_PROFILE_REFRESHED } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUserHelper } from '@/services/user/user-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserParticipantsSource } from '../participants/participants-source';
import { type CoreUserAbsence, logProfileView, readAbsence } from './profile-view';

/** Somebody, as the site or a course knows them, and what can be done with them. */
@Component({
  selector: 'page-core-user-profile',
  templateUrl: './profile-page.html',
  styleUrl: './profile-page.scss',
  imports: [
    CoreCollapsibleTitleDirective,
    CoreEmptyBoxComponent,
    CoreEntryBadgeComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSwipeNavigationDirective,
    CoreTimeAgoPipe,
    CoreUserAvatarComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSpinner,
    TranslatePipe,
  ],
  // Handlers change their records in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserProfilePage implements OnInit, OnDestroy {
  userId = 0;
  courseId?: number;
  isLoadingHandlers = true;
  buttonHandlers: CoreUserProfileDisplayData[] = [];
  listItemHandlers: CoreUserProfileDisplayData[] = [];
  /** Leads to the next one of the list in which the person was found. */
  users?: CoreSwipeItemsNavigator;

  /** The person; null when the site tells only that they are gone. */
  protected readonly profile = pageContent<CoreUserProfileRecord | null>({
    read: (options) => this.readProfile(options),
    expire: (siteId) =>
      CoreUtils.allPromisesIgnoringErrors([
        CoreUser.invalidateUserCache(this.userId, siteId),
        CoreCourses.invalidateUserNavigationOptions(siteId),
        CoreCourses.invalidateUserAdministrationOptions(siteId),
      ]),
    seen: (user) => this.logView(user),
    failureText: 'core.user.errorloaduser',
  });
  readonly isLoading = this.profile.isLoading;
  protected readonly absence = signal<CoreUserAbsence | undefined>(undefined);
  /** Nothing while there is nobody to show. Those who are suspended still have a profile. */
  protected readonly user = computed(() =>
    [undefined, 'core.usersuspended'].includes(this.absence()) ? this.profile.value() : undefined,
  );

  private site!: CoreSite;

  protected get isOwn(): boolean {
    return this.userId === this.site.getUserId();
  }

  constructor() {
    try {
      this.site = CoreSites.getRequiredCurrentSite();
      this.userId = CoreNavigator.getRequiredRouteNumberParam('userId');
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    const courseId = CoreNavigator.getRouteNumberParam('courseId');
    this.courseId = courseId && courseId !== this.site.getSiteHomeId() ? courseId : undefined;
    this.users = this.findParticipants();
    effect((onEnd) => {
      const user = this.profile.value();
      const handlers = user && untracked(() => this.followHandlers(user));
      onEnd(() => handlers?.unsubscribe());
    });
    listen(
      USER_PROFILE_REFRESHED,
      ({ userId, user }) => {
        const own = this.profile.value();
        if (own && user && userId === this.userId) {
          own.email = user.email;
        }
      },
      this.site.id,
    );
  }

  ngOnInit(): void {
    void this.users?.start();
  }

  ngOnDestroy(): void {
    this.users?.destroy();
  }

  async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.profile.refresh(refresher);
    const { courseId, userId, site } = this;
    const user = this.profile.value();
    if (user) {
      CoreEvents.trigger(USER_PROFILE_REFRESHED, { courseId, userId, user }, site.id);
    }
  }

  async openUserDetails(): Promise<void> {
    const { courseId, userId } = this;
    await CoreNavigator.navigateToSitePath('user/about', { params: { courseId, userId } });
  }

  protected rolesOf({ roles }: CoreUserProfileRecord): string {
    return roles ? CoreUserHelper.formatRoleList(roles) : '';
  }

  handlerClicked(event: Event, handler: CoreUserProfileDisplayData): void {
    const user = this.profile.value();
    if (user) {
      handler.action(event, user, this.context, this.courseId);
    }
  }

  private get context(): CoreUserDelegateContext {
    return this.courseId ? CoreUserDelegateContext.COURSE : CoreUserDelegateContext.SITE;
  }

  private findParticipants(): CoreSwipeItemsNavigator | undefined {
    const route = CoreNavigator.getCurrentRoute()!;
    const isFromList = CoreNavigator.getRouteData(route)['swipeManagerSource'] === 'participants';
    if (!this.courseId || !isFromList) {
      return undefined;
    }

    return new CoreSwipeItemsNavigator(
      CoreItemsSourcesTracker.getOrCreateSource(CoreUserParticipantsSource, [
        this.courseId,
        CoreNavigator.getRouteParam<string>('search'),
      ]),
    );
  }

  private async readProfile({
    siteId,
    readingStrategy,
  }: CorePageReadOptions): Promise<CoreUserProfileRecord | null> {
    const isStored = readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST;
    try {
      return await CoreUser.getProfile(this.userId, this.courseId, isStored, siteId);
    } catch (error) {
      // Some sites don't answer at all about people who are gone.
      if (this.noteAbsence(error)) {
        return null;
      }
      throw error;
    }
  }

  private followHandlers(user: CoreUserProfileRecord): Subscription {
    const { context, courseId } = this;

    return CoreUserDelegate.getProfileHandlersFor(user, context, courseId).subscribe((entries) => {
      const dataOf = (wanted: CoreUserProfileHandlerType) =>
        entries.filter(({ type }) => type === wanted).map(({ data }) => data);
      this.buttonHandlers = dataOf(CoreUserProfileHandlerType.BUTTON);
      this.listItemHandlers = dataOf(CoreUserProfileHandlerType.LIST_ITEM);
      this.isLoadingHandlers = !CoreUserDelegate.areHandlersLoaded(user.id, context, courseId);
    });
  }

  private async logView(user: CoreUserProfileRecord | null): Promise<void> {
    try {
      await (user && logProfileView(this.site, user, this.courseId));
    } catch (error) {
      this.noteAbsence(error);
    }
  }

  /** Whether the error means that the person is gone, or away. */
  private noteAbsence(error: unknown): boolean {
    const absence = readAbsence(error);
    this.absence.set(absence ?? this.absence());

    return !!absence;
  }
}
