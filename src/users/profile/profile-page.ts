import { ChangeDetectionStrategy, Component, OnDestroy, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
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
import { type CoreEventObserver, CoreEvents } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser, USER_PROFILE_REFRESHED } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUserHelper } from '@/services/user/user-helper';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserParticipantsSource } from '../participants/participants-source';
import { logProfileView, readAbsence } from './profile-view';

/** Somebody, as the site or a course knows them, and what can be done with them. */
@Component({
  selector: 'page-core-user-profile',
  templateUrl: './profile-page.html',
  styleUrl: './profile-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreEmptyBoxComponent,
    CoreEntryBadgeComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSwipeNavigationDirective,
    CoreTimeAgoPipe,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserProfilePage implements OnInit, OnDestroy {
  userId = 0;
  courseId?: number;
  user?: CoreUserProfileRecord;
  rolesFormatted = '';
  userLoaded = false;
  isLoadingHandlers = true;
  isDeleted = false;
  isSuspended = false;
  isEnrolled = true;
  buttonHandlers: CoreUserProfileDisplayData[] = [];
  listItemHandlers: CoreUserProfileDisplayData[] = [];
  /** Leads to the next one of the list in which the person was found. */
  users?: CoreSwipeItemsNavigator;

  private site!: CoreSite;
  private isViewLogged = false;
  private handlersSubscription?: Subscription;
  private observer?: CoreEventObserver;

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
    this.observer = CoreEvents.on(
      USER_PROFILE_REFRESHED,
      ({ userId, user }) => {
        if (this.user && user && userId === this.userId) {
          this.user.email = user.email;
        }
      },
      this.site.id,
    );
  }

  async ngOnInit(): Promise<void> {
    if (this.userId) {
      void this.users?.start();
      await this.fetchUser();
      this.userLoaded = true;
    }
  }

  ngOnDestroy(): void {
    this.users?.destroy();
    this.handlersSubscription?.unsubscribe();
    this.observer?.off();
  }

  /** Whether there is somebody to show. */
  protected get isShown(): boolean {
    return !!this.user && !this.isDeleted && this.isEnrolled;
  }

  async fetchUser(): Promise<void> {
    try {
      const user = await CoreUser.getProfile(this.userId, this.courseId, false, this.site.id);
      this.user = user;
      this.rolesFormatted = user.roles ? CoreUserHelper.formatRoleList(user.roles) : '';
      this.loadHandlers(user);
      if (!this.isViewLogged) {
        this.isViewLogged = true;
        void this.logView(user);
      }
    } catch (error) {
      // Some sites don't answer at all about people who are gone.
      if (!this.noteAbsence(error)) {
        void CoreDomUtils.showErrorModal(error);
      }
    }
  }

  async refreshUser(refresher?: HTMLIonRefresherElement): Promise<void> {
    const { courseId, userId, site } = this;
    await Promise.allSettled([
      CoreUser.invalidateUserCache(userId, site.id),
      CoreCourses.invalidateUserNavigationOptions(site.id),
      CoreCourses.invalidateUserAdministrationOptions(site.id),
    ]);
    await this.fetchUser();
    await refresher?.complete();
    if (this.user) {
      CoreEvents.trigger(USER_PROFILE_REFRESHED, { courseId, userId, user: this.user }, site.id);
    }
  }

  async openUserDetails(): Promise<void> {
    const { courseId, userId } = this;
    await CoreNavigator.navigateToSitePath('user/about', { params: { courseId, userId } });
  }

  handlerClicked(event: Event, handler: CoreUserProfileDisplayData): void {
    if (this.user) {
      handler.action(event, this.user, this.context, this.courseId);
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

  private loadHandlers(user: CoreUserProfileRecord): void {
    const { context, courseId } = this;
    this.handlersSubscription?.unsubscribe();
    this.handlersSubscription = CoreUserDelegate.getProfileHandlersFor(
      user,
      context,
      courseId,
    ).subscribe((entries) => {
      const dataOf = (wanted: CoreUserProfileHandlerType) =>
        entries.filter(({ type }) => type === wanted).map(({ data }) => data);
      this.buttonHandlers = dataOf(CoreUserProfileHandlerType.BUTTON);
      this.listItemHandlers = dataOf(CoreUserProfileHandlerType.LIST_ITEM);
      this.isLoadingHandlers = !CoreUserDelegate.areHandlersLoaded(user.id, context, courseId);
    });
  }

  private async logView(user: CoreUserProfileRecord): Promise<void> {
    try {
      await logProfileView(this.site, user, this.courseId);
    } catch (error) {
      this.noteAbsence(error);
    }
  }

  /** Whether the error means that the person is gone, or away. */
  private noteAbsence(error: unknown): boolean {
    const absence = readAbsence(error);
    Object.assign(this, absence);

    return !!absence;
  }
}
