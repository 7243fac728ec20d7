/*
 * Shows one badge that somebody has earned, found by its hash. The course, the user and the hash
 * come from the route and are set first, since the other fields build on them. The page content
 * gets the badge through readBadge, which looks in the user's list, asks again if it isn't there
 * and fills in names that are lacking. From that value the computed fields derive whether it has
 * expired and the sections to show. Unless the route rules out swiping, the page also takes up the
 * source of the list for the same course and user.
 */
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourses } from '@/services/course/courses';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUser, PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import {
  AddonBadgesDetailsComponent,
  alignmentDetails,
  type BadgeDetail,
  linkDetail,
  mailDetail,
} from './badge-details';
import { AddonBadges, isExpired } from './badges';
import type { AddonBadgesIssuedBadge } from './badges.contract';
import { AddonBadgesUserBadgesSource } from './user-badges-source';

/** A badge that somebody has earned. Swiping leads to the next one of the list from which it was opened. */
@Component({
  selector: 'page-addon-badges-issued-badge',
  templateUrl: './issued-badge-page.html',
  styleUrl: './badge-page.scss',
  imports: [
    AddonBadgesDetailsComponent,
    CoreExternalContentDirective,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSwipeNavigationDirective,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonBadgesIssuedBadgePage {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  /**
   * With || a user id of 0 also falls back to the person signed in, not just a missing one.
   */
  readonly userId =
    CoreNavigator.getRouteNumberParam('userId') || CoreSites.getRequiredCurrentSite().getUserId();
  readonly badgeHash = CoreNavigator.getRouteParam<string>('badgeHash') ?? '';

  protected readonly badge = pageContent({
    read: (options) => this.readBadge(options),
    // The badge may have come from the list or from the request by hash, so both are expired.
    // allSettled tries both and doesn't fail when one of them does.
    expire: (siteId) =>
      Promise.allSettled([
        AddonBadges.invalidateUserBadges(this.courseId, this.userId, siteId),
        AddonBadges.invalidateUserBadgeByHash(this.badgeHash, siteId),
      ]),
    rereadOn: [PROFILES_RENEWED],
    seen: async (badge) => this.logView(badge),
    failureText: 'addon.badges.errorgetting',
  });
  /**
   * A badge with dateexpire 1000 still holds at 999 and has expired at 1000. With 0, or none, it
   * doesn't expire.
   */
  protected readonly isExpired = computed(() => {
    const badge = this.badge.value();

    return !!badge && isExpired(badge, CoreTimeUtils.timestamp());
  });
  protected readonly sections = computed(() => {
    const badge = this.badge.value();

    return badge ? sectionsOf(badge, this.isExpired()) : [];
  });
  /**
   * Compares with false strictly: a route that says nothing about swiping gets the list, and the
   * route "badge/:badgeHash" doesn't.
   */
  protected readonly list = new CoreBesideList(
    CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!)['usesSwipeNavigation'] === false
      ? undefined
      : CoreItemsSourcesTracker.getOrCreateSource(AddonBadgesUserBadgesSource, [
          this.courseId,
          this.userId,
        ]),
  );

  /**
   * Tries up to two reads and then completes the result. The second read is for a badge that the
   * first list lacks; a list that can't be read ends the method with its own error.
   */
  private async readBadge(options: CorePageReadOptions): Promise<AddonBadgesIssuedBadge> {
    const { courseId, userId, badgeHash } = this;
    // The site for which the page reads, which needn't be the current one by now. Its id goes
    // along to the profile and the course below, so that the names come from the same site as the
    // badge.
    const site = await CoreSites.getSite(options.siteId);
    const isNew = site.isVersionGreaterEqualThan('4.5');
    const findOwn = async (readOptions: CoreSitesCommonWSOptions) =>
      (await AddonBadges.getUserBadges(courseId, userId, readOptions)).find(
        ({ uniquehash }) => uniquehash === badgeHash,
      );
    // The stored list may be older than the badge.
    const newest = { ...options, readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST };
    // The right side runs only when the list has no such hash. Sites from 4.5 on are then asked
    // for the hash itself, which also finds a badge of somebody other than userId. Older ones are
    // asked for the same list again, this time from the server first.
    const found =
      (await findOwn(options)) ??
      (await (isNew ? AddonBadges.getUserBadgeByHash(badgeHash, newest) : findOwn(newest)));
    if (!found) {
      throw new CoreError(Translate.instant('addon.badges.errorgetting'));
    }

    // The names below are set on a copy, which leaves the object from the read as it was.
    const badge = { ...found };
    if (!isNew) {
      // A profile that can't be read fails the whole page content, unlike the course name below.
      const profile = await CoreUser.getProfile(userId, courseId, true, site.id);
      badge.recipientfullname = profile.fullname;
    }
    // Asks for the course only when the badge belongs to one and came without its name. If that
    // fails, the name stays undefined and its line doesn't show, but the badge does.
    if (badge.courseid && !badge.coursefullname) {
      const reading = CoreCourses.getUserCourse(badge.courseid, true, site.id);
      badge.coursefullname = (await CoreUtils.ignoreErrors(reading))?.fullname;
    }

    return badge;
  }

  private logView({ name, uniquehash }: AddonBadgesIssuedBadge): void {
    // Nobody waits for the logging, so it can't hold up the page.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_badges_view_user_badges',
      name,
      data: { id: uniquehash, category: 'badges' },
      url: `/badges/badge.php?hash=${uniquehash}`,
    });
  }
}

interface Section {
  /**
   * The key of a text, which the details component translates.
   */
  heading: string;
  details: BadgeDetail[];
}

/**
 * The first three sections are there for any badge, even if some of their lines lack a value and
 * stay hidden. The other three depend on what the site has sent.
 */
function sectionsOf(badge: AddonBadgesIssuedBadge, hasExpired: boolean): Section[] {
  const { endorsement, relatedbadges, alignment } = badge;
  // Sites count in seconds and userDate in milliseconds: 1700000000 becomes 1700000000000. A time
  // of 0 gives undefined instead of a date in 1970, so a badge without an end shows no line for
  // its expiry.
  const dateOf = (time?: number) => (time ? CoreTimeUtils.userDate(time * 1000) : undefined);

  // Related badges that are absent give no section, but an empty list gives one with a line saying
  // that there are none. An alignment gives no section in either case. The course name carries a
  // courseId even when that is 0, as it may be markup.
  return [
    {
      heading: 'addon.badges.issuerdetails',
      details: [
        { label: 'addon.badges.issuername', value: badge.issuername },
        mailDetail('addon.badges.contact', badge.issuercontact),
      ],
    },
    {
      heading: 'addon.badges.badgedetails',
      details: [
        { label: 'core.name', value: badge.name },
        { label: 'addon.badges.version', value: badge.version },
        { label: 'addon.badges.language', value: badge.language },
        { label: 'core.description', value: badge.description },
        { label: 'addon.badges.imageauthorname', value: badge.imageauthorname },
        mailDetail('addon.badges.imageauthoremail', badge.imageauthoremail),
        linkDetail('addon.badges.imageauthorurl', badge.imageauthorurl),
        { label: 'addon.badges.imagecaption', value: badge.imagecaption },
        { label: 'core.course', value: badge.coursefullname, courseId: badge.courseid ?? 0 },
      ],
    },
    {
      heading: 'addon.badges.issuancedetails',
      details: [
        { label: 'addon.badges.dateawarded', value: dateOf(badge.dateissued) },
        {
          label: 'addon.badges.expirydate',
          value: dateOf(badge.dateexpire),
          warning: hasExpired && 'addon.badges.warnexpired',
        },
      ],
    },
    ...(endorsement
      ? [
          {
            heading: 'addon.badges.bendorsement',
            details: [
              { label: 'addon.badges.issuername', value: endorsement.issuername },
              mailDetail('addon.badges.issueremail', endorsement.issueremail),
              linkDetail('addon.badges.issuerurl', endorsement.issuerurl),
              { label: 'addon.badges.dateawarded', value: dateOf(endorsement.dateissued) },
              linkDetail('addon.badges.claimid', endorsement.claimid),
              { label: 'addon.badges.claimcomment', value: endorsement.claimcomment },
            ],
          },
        ]
      : []),
    ...(relatedbadges
      ? [
          {
            heading: 'addon.badges.relatedbages',
            details: relatedbadges.length
              ? relatedbadges.map(({ name }) => ({ value: name }))
              : [{ value: Translate.instant('addon.badges.norelated') }],
          },
        ]
      : []),
    ...(alignment?.length
      ? [{ heading: 'addon.badges.alignment', details: alignmentDetails(alignment) }]
      : []),
  ];
}
