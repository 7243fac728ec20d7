import { ChangeDetectionStrategy, Component, OnDestroy, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { type CoreEventObserver, CoreEvents } from '@/services/events/events';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import {
  CoreUser,
  USER_PROFILE_PICTURE_UPDATED,
  USER_PROFILE_REFRESHED,
  USER_PROFILE_SERVER_TIMEZONE,
} from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUserHelper } from '@/services/user/user-helper';
import { CoreUtils } from '@/services/util/utils';
import { CORE_TAG_PAGE_NAME, CoreTag } from '@/social/tag/tag';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserDetailComponent } from '../components/user-detail';
import { CoreUserProfileFieldComponent } from '../components/user-profile-field';
import { type CoreUserContactRow, readContactRows } from './contact-rows';

/** What a person tells about themselves. Their own picture can be changed here. */
@Component({
  selector: 'page-core-user-about',
  templateUrl: './about-page.html',
  styleUrl: './about-page.scss',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    CoreUserDetailComponent,
    CoreUserProfileFieldComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserAboutPage implements OnInit, OnDestroy {
  readonly userId = CoreNavigator.getRouteNumberParam('userId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

  user?: CoreUserProfileRecord;
  userLoaded = false;
  contactRows: CoreUserContactRow[] = [];
  interests: string[] = [];
  /** Whether an interest leads to all that is about it. */
  readonly hasTags = CoreTag.areTagsAvailableInSite();
  hasDetails = false;
  canChangeProfilePicture = false;

  private site!: CoreSite;
  private isOwnProfile = false;
  private observer?: CoreEventObserver;

  async ngOnInit(): Promise<void> {
    try {
      this.site = CoreSites.getRequiredCurrentSite();
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }

    this.isOwnProfile = this.userId === this.site.getUserId();
    this.canChangeProfilePicture =
      this.isOwnProfile &&
      !this.courseId &&
      this.site.canUploadFiles() &&
      !CoreUser.isUpdatePictureDisabledInSite(this.site);
    this.observer = CoreEvents.on(
      USER_PROFILE_REFRESHED,
      ({ userId, user }) => {
        if (user && userId === this.userId && this.user) {
          this.show({ ...this.user, email: user.email });
        }
      },
      this.site.id,
    );
    await this.fetchUser();
    this.userLoaded = true;
  }

  ngOnDestroy(): void {
    this.observer?.off();
  }

  async fetchUser(): Promise<void> {
    try {
      this.show(await this.readProfile());
      await this.alignPictures();
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.user.errorloaduser', true);
    }
  }

  async openInterest(tagName: string): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${CORE_TAG_PAGE_NAME}/index`, { params: { tagName } });
  }

  async refreshUser(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreUser.invalidateUserCache(this.userId, this.site.id));
    await this.fetchUser();
    await refresher?.complete();
    if (this.user) {
      const { courseId, userId, user } = this;
      CoreEvents.trigger(USER_PROFILE_REFRESHED, { courseId, userId, user }, this.site.id);
    }
  }

  async changeProfilePicture(): Promise<void> {
    try {
      const { itemid } = await CoreFileUploaderHelper.selectAndUploadFile(
        -1,
        Translate.instant('core.user.newpicture'),
        CoreMimetypeUtils.getGroupMimeInfo('image', 'mimetypes'),
      );
      const loading = await CoreLoadings.show('core.sending', true);
      try {
        this.tellPicture(await CoreUser.changeProfilePicture(itemid, this.userId, this.site.id));
      } finally {
        await loading.dismiss();
      }
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      return;
    }
    await this.refreshUser();
  }

  private readProfile(): Promise<CoreUserProfileRecord> {
    return CoreUser.getProfile(this.userId, this.courseId || undefined, false, this.site.id);
  }

  private show(user: CoreUserProfileRecord): void {
    this.user = user;
    this.contactRows = readContactRows(user, {
      timezone: this.timezoneOf(user),
      showDepartment: !this.isOwnProfile,
    });
    this.interests = (user.interests ?? '')
      .split(',')
      .map((interest) => interest.trim())
      .filter(Boolean);
    this.hasDetails = !!(user.url || this.interests.length || user.customfields?.length);
  }

  /** Sites that set no time zone show none. */
  private timezoneOf({ timezone }: CoreUserProfileRecord): string | undefined {
    const ofSite = this.site.getStoredConfig('timezone');
    const own = timezone === USER_PROFILE_SERVER_TIMEZONE ? ofSite : timezone;

    return ofSite && own ? CoreUserHelper.translateLegacyTimezone(own) : undefined;
  }

  /**
   * The profile and the site's information are read at different times, so one of them may have an older picture. Each is
   * read anew once; then the profile has the last word.
   */
  private async alignPictures(): Promise<void> {
    if (!this.isOwnProfile || !this.hasOtherPicture()) {
      return;
    }
    await CoreUtils.ignoreErrors(CoreSites.updateSiteInfo(this.site.id));
    if (this.hasOtherPicture()) {
      await CoreUser.invalidateUserCache(this.userId, this.site.id);
      this.show(await this.readProfile());
    }
    this.tellPicture(this.user?.profileimageurl);
  }

  private hasOtherPicture(): boolean {
    const info = this.site.getInfo();

    return (
      !!info && this.pictureOf(this.user?.profileimageurl) !== this.pictureOf(info.userpictureurl)
    );
  }

  /** For people without a picture of their own, a site may show one of its theme. */
  private pictureOf(url = ''): string {
    return CoreUrl.isThemeImageUrl(url, this.site.getURL()) ? 'theme' : url;
  }

  private tellPicture(picture?: string): void {
    const { userId, site } = this;
    CoreEvents.trigger(USER_PROFILE_PICTURE_UPDATED, { userId, picture }, site.id);
  }
}
