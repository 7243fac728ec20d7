import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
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
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserDetailComponent } from '../components/user-detail';
import { CoreUserProfileFieldComponent } from '../components/user-profile-field';
import { readContactRows } from './contact-rows';

/** What a person tells about themselves. Their own picture can be changed here. */
@Component({
  selector: 'page-core-user-about',
  templateUrl: './about-page.html',
  styleUrl: './about-page.scss',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    CoreUserDetailComponent,
    CoreUserProfileFieldComponent,
    IonButton,
    IonContent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreUserAboutPage {
  readonly userId = CoreNavigator.getRouteNumberParam('userId') ?? 0;
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly isOwnProfile = this.userId === this.site.getUserId();

  protected readonly profile = pageContent({
    read: (options) => this.readProfile(options),
    expire: (siteId) => CoreUser.invalidateUserCache(this.userId, siteId),
    failureText: 'core.user.errorloaduser',
  });
  readonly isLoading = this.profile.isLoading;
  protected readonly contactRows = computed(() => {
    const user = this.profile.value();

    return user
      ? readContactRows(user, {
          timezone: this.timezoneOf(user),
          showDepartment: !this.isOwnProfile,
        })
      : [];
  });
  protected readonly interests = computed(() =>
    (this.profile.value()?.interests ?? '')
      .split(',')
      .map((interest) => interest.trim())
      .filter(Boolean),
  );
  protected readonly hasDetails = computed(() => {
    const { url, customfields } = this.profile.value() ?? {};

    return !!(url || this.interests().length || customfields?.length);
  });
  /** Whether an interest leads to all that is about it. */
  protected readonly hasTags = CoreTag.areTagsAvailableInSite();
  protected readonly canChangeProfilePicture =
    this.isOwnProfile &&
    !this.courseId &&
    this.site.canUploadFiles() &&
    !CoreUser.isUpdatePictureDisabledInSite(this.site);

  constructor() {
    listen(
      USER_PROFILE_REFRESHED,
      ({ userId, user }) => {
        if (user && userId === this.userId) {
          this.profile.change((own) => ({ ...own, email: user.email }));
        }
      },
      this.site.id,
    );
  }

  /** Where a web page is. People leave out what stands before "www". */
  protected addressOf(typed: string): string {
    const url = typed.trim();

    return CoreUrl.isAbsoluteURL(url) ? url : `https://${url}`;
  }

  async openInterest(tagName: string): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${CORE_TAG_PAGE_NAME}/index`, { params: { tagName } });
  }

  async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.profile.refresh(refresher);
    const user = this.profile.value();
    if (user) {
      const { courseId, userId } = this;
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
    await this.refresh();
  }

  private async readProfile({
    readingStrategy,
  }: CorePageReadOptions): Promise<CoreUserProfileRecord> {
    const isStored = readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST;
    const read = () =>
      CoreUser.getProfile(this.userId, this.courseId || undefined, isStored, this.site.id);
    const user = await read();
    if (isStored || !this.isOwnProfile || !this.hasOtherPicture(user)) {
      return user;
    }

    // The profile and the site's information are read at different times, so one of them may have an older picture. Each
    // is read anew once; then the profile has the last word.
    await CoreUtils.ignoreErrors(CoreSites.updateSiteInfo(this.site.id));
    let current = user;
    if (this.hasOtherPicture(user)) {
      await CoreUser.invalidateUserCache(this.userId, this.site.id);
      current = await read();
    }
    this.tellPicture(current.profileimageurl);

    return current;
  }

  /** Sites that set no time zone show none. */
  private timezoneOf({ timezone }: CoreUserProfileRecord): string | undefined {
    const ofSite = this.site.getStoredConfig('timezone');
    const own = timezone === USER_PROFILE_SERVER_TIMEZONE ? ofSite : timezone;

    return ofSite && own ? CoreUserHelper.translateLegacyTimezone(own) : undefined;
  }

  private hasOtherPicture({ profileimageurl }: CoreUserProfileRecord): boolean {
    const info = this.site.getInfo();

    return !!info && this.pictureOf(profileimageurl) !== this.pictureOf(info.userpictureurl);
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
