import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
  OnChanges,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { USER_PROFILE_PICTURE_UPDATED } from '@/services/user/user';
import { CoreUserHelper } from '@/services/user/user-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreAriaButtonClickDirective } from '../directives/aria-button-click';
import { CoreExternalContentDirective } from '../external-content/external-content';
import { untilLoadable } from '../external-content/lost-media';
import { onByDefault } from '../flag-input';
import { openProfile } from './open-profile';
import { type CoreUserAvatarSite, type CoreUserAvatarUser, pictureOf, userOfSite } from './person';

/** Somebody who did something in the last five minutes is online. */
const ONLINE_MS = 300_000;

/** Somebody's picture, or their initials. A tap opens their profile unless `linkProfile` is off. */
@Component({
  selector: 'core-user-avatar',
  templateUrl: './user-avatar.html',
  styleUrl: './user-avatar.scss',
  imports: [
    CoreAriaButtonClickDirective,
    CoreExternalContentDirective,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserAvatarComponent implements OnChanges {
  readonly user = input<CoreUserAvatarUser | null>();
  /** Without a `user`: shows the person who uses this site. */
  readonly site = input<CoreUserAvatarSite | null>();
  /** The site that the person belongs to; the current one when absent. */
  readonly siteId = input<string>();
  readonly linkProfile = input(true, { transform: onByDefault });
  /** Marks people who are online. */
  readonly checkOnline = input(false, { transform: booleanAttribute });

  // These win over what the record of the person says.
  readonly profileUrl = input<string | null>();
  readonly fullname = input<string | null>();
  readonly userId = input<number | null>();
  readonly courseId = input<number | null>();

  protected pictureUrl?: string;
  protected initials = '';
  protected label = '';
  protected shownSiteId = '';

  private shownUser?: CoreUserAvatarUser;
  private shownUserId?: number;
  private derivation = 0;
  private readonly changes = inject(ChangeDetectorRef);

  constructor() {
    listen(USER_PROFILE_PICTURE_UPDATED, ({ userId, picture, siteId }) => {
      // Another account may have the same number.
      if (userId === this.shownUserId && siteId === this.shownSiteId) {
        this.pictureUrl = picture;
        this.changes.markForCheck();
      }
    });
  }

  protected get isLink(): boolean {
    return this.linkProfile() && !!this.shownUserId && !!(this.pictureUrl || this.initials);
  }

  /** Everything is derived from the inputs anew, so that nothing of one person stays with the next. */
  async ngOnChanges(): Promise<void> {
    const derivation = ++this.derivation;
    const site = this.site();
    const siteRecordId = site && 'id' in site ? site.id : undefined;
    this.shownSiteId = this.siteId() || siteRecordId || CoreSites.getCurrentSiteId();

    const user = this.user() ?? (site ? userOfSite(site) : undefined);
    this.shownUser = user;
    this.shownUserId = this.userId() ?? user?.userid ?? user?.id;

    const picture = this.profileUrl() || (user && pictureOf(user));
    // The picture that a site shows for people without one.
    this.pictureUrl = picture && !CoreUrl.isThemeImageUrl(picture) ? picture : undefined;

    const fullname = this.fullname() || user?.fullname || user?.userfullname;
    this.label = fullname ? Translate.instant('core.pictureof', { $a: fullname }) : '';

    if (site && user && !this.shownUserId) {
      const userId = (
        await CoreUtils.ignoreErrors(CoreSites.getSite(this.shownSiteId))
      )?.getUserId();
      if (derivation !== this.derivation) {
        return;
      }
      this.shownUserId = userId;
    }
    const initials = await CoreUserHelper.getUserInitialsFromParts({
      firstname: user?.firstname,
      lastname: user?.lastname,
      fullname,
      // A missing name is looked up on the current site.
      userId: CoreSites.isCurrentSite(this.shownSiteId) ? this.shownUserId : undefined,
    });
    if (derivation === this.derivation) {
      this.initials = initials;
      this.changes.markForCheck();
    }
  }

  /** Whether the person uses the site right now, as far as the record tells. */
  isOnline(): boolean {
    const { isonline, lastaccess } = this.shownUser ?? {};
    if (!this.shownUser || CoreUtils.isFalseOrZero(isonline)) {
      return false;
    }

    return lastaccess
      ? lastaccess * 1000 >= Date.now() - ONLINE_MS
      : CoreUtils.isTrueOrOne(isonline) && CoreNetwork.isOnline();
  }

  /** Opens the profile. Without one to open, the tap goes on to the item around the avatar. */
  async gotoProfile(event: Event): Promise<void> {
    if (this.isLink) {
      event.preventDefault();
      event.stopPropagation();
      const courseId = this.courseId() ?? this.shownUser?.courseid;
      await openProfile(this.shownUserId!, courseId, this.shownSiteId);
    }
  }

  /** Shows the initials instead. */
  protected async loadImageError(): Promise<void> {
    const { derivation, pictureUrl, shownSiteId: siteId } = this;
    this.pictureUrl = undefined;
    if ((await untilLoadable(pictureUrl!, { siteId })) && derivation === this.derivation) {
      this.pictureUrl ??= pictureUrl;
      this.changes.markForCheck();
    }
  }
}
