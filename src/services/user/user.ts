import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { requireDone } from '@/services/sites/failures';
import type { SiteParams } from '@/services/sites/protocol.contract';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { endsSoon } from '@/services/sync/patience';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { ProfileRenewals } from './profile-renewals';
import type {
  CoreUserParticipant,
  CoreUserParticipantsAnswer,
  CoreUserProfileRecord,
} from './user.contract';

declare global {
  interface CoreEventsData {
    user_profile_refreshed: {
      courseId?: number;
      userId: number;
      user?: CoreUserProfileRecord;
      siteId: string;
    };
  }
}

/** Somebody's profile was read anew. */
export const USER_PROFILE_REFRESHED = 'user_profile_refreshed';
export { PROFILES_RENEWED, USER_PROFILE_PICTURE_UPDATED } from './profile-renewals';
/** Stands for the site itself, as the sender of messages. */
export const USER_NOREPLY_USER = -10;
/** The time zone of people who follow that of the site. */
export const USER_PROFILE_SERVER_TIMEZONE = '99';

const PREFERENCES_KEY = 'CoreUser:preferences';

export interface CoreUserPreference {
  name: string;
  /** Absent to remove it. */
  value?: string;
}

export interface CoreUserParticipantsPage {
  participants: CoreUserParticipant[];
  canLoadMore: boolean;
}

/** People of a site, and what the one who is signed in prefers. */
@Injectable({ providedIn: 'root' })
export class CoreUserProvider {
  static readonly PARTICIPANTS_LIST_LIMIT = 50;

  private readonly renewals = new ProfileRenewals();
  /** The preferences on their way to each site. */
  private readonly savings = new Map<string, CoreTaskQueue>();

  // Profiles.

  /**
   * Somebody's profile, as their course shows it when one is given. With `preferStored`, one of any age will do: it is renewed
   * later, and `PROFILES_RENEWED` tells when somebody looks or is called different now.
   */
  async getProfile(
    userId: number,
    courseId?: number,
    preferStored = false,
    siteId?: string,
  ): Promise<CoreUserProfileRecord> {
    const site = await CoreSites.getSite(siteId);
    const read = (strategy?: CoreSitesReadingStrategy) =>
      site.read('core_user_get_profile', inCourse(site, userId, courseId), {
        cacheKey: profileKey(userId),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
        ...CoreSites.getReadingStrategyPreSets(strategy),
      });
    if (!preferStored) {
      return read();
    }
    const shown = await read(CoreSitesReadingStrategy.CACHE_FIRST);
    this.renewals.add({ siteId: site.id, shown: { ...shown }, read });

    return shown;
  }

  /** Somebody's name for use in a sentence, also when it can't be read. */
  async getUserFullNameWithDefault(
    userId: number,
    courseId?: number,
    siteId?: string,
  ): Promise<string> {
    const profile = await CoreUtils.ignoreErrors(this.getProfile(userId, courseId, true, siteId));

    return profile?.fullname ?? Translate.instant('core.unknownperson');
  }

  /** Has the profile be read anew, in all courses. */
  async invalidateUserCache(userId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(profileKey(userId));
  }

  /** Tells the site that somebody's profile is looked at. Fails when it can't be seen (any more). */
  async logView(userId: number, courseId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_user_view_user_profile', inCourse(site, userId, courseId)));
  }

  isUpdatePictureDisabledInSite(site: CoreSite): boolean {
    return site.isFeatureDisabled('CoreUserDelegate_picture');
  }

  /** Makes an uploaded picture that of the person, and answers its address. */
  async changeProfilePicture(
    draftItemId: number,
    userId: number,
    siteId?: string,
  ): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const { profileimageurl } = await site.write('core_user_update_picture', {
      userid: userId,
      draftitemid: draftItemId,
    });
    await site.invalidateWsCacheForKey(profileKey(userId));

    return profileimageurl;
  }

  /** Keeps the pictures that this field of the entries names, so that they show without a connection. */
  async prefetchUserAvatars<Field extends string>(
    entries: { [Name in Field]?: string | null }[],
    propertyName: Field,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const urls = new Set(entries.map((entry) => entry[propertyName]).filter((url) => !!url));
    const files = Array.from(urls, (url) => ({ fileurl: url! }));
    const { CoreFilepool } = await import('@/services/files/filepool');
    await CoreFilepool.addFilesToQueue(siteId, files, 'user');
  }

  // Those who take part in a course.

  async getParticipants(
    courseId: number,
    limitFrom = 0,
    limitNumber = CoreUserProvider.PARTICIPANTS_LIST_LIMIT,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreUserParticipantsPage> {
    const site = await CoreSites.getSite(options.siteId);
    const params = { courseid: courseId, offset: limitFrom, limit: limitNumber };
    const preSets = participantsPreSets(courseId, options);

    return toPage(await site.read('core_user_get_participants', params, preSets), limitFrom);
  }

  /** Those whose name holds the text. Pages count from 0. */
  async searchParticipants(
    courseId: number,
    search: string,
    options: CoreSitesCommonWSOptions & { page?: number; perPage?: number } = {},
  ): Promise<CoreUserParticipantsPage> {
    const { page = 0, perPage = CoreUserProvider.PARTICIPANTS_LIST_LIMIT } = options;
    const site = await CoreSites.getSite(options.siteId);
    const offset = page * perPage;
    const params = { courseid: courseId, search, offset, limit: perPage };
    const preSets = participantsPreSets(courseId, options);

    return toPage(await site.read('core_user_search_participants', params, preSets), offset);
  }

  /** Whether the current site can search them. */
  canSearchParticipantsInSite(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable('core_user_search_participants');
  }

  async invalidateParticipantsList(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(participantsKey(courseId));
  }

  /** Tells the site that the list of a course is looked at. */
  async logParticipantsView(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_user_view_user_list', { courseid: courseId }));
  }

  // Preferences of the person who is signed in.

  /** The stored text; nothing when the person hasn't chosen. Nobody waits long for a silent site to tell what is known. */
  async getUserPreference(name: string, siteId?: string): Promise<string | undefined> {
    const site = await CoreSites.getSite(siteId);
    // All of them come together, so that each is known offline once one was asked for.
    const read = (strategy?: CoreSitesReadingStrategy) =>
      site.read(
        'core_user_get_preferences',
        {},
        { cacheKey: PREFERENCES_KEY, ...CoreSites.getReadingStrategyPreSets(strategy) },
      );
    const reading = read();
    const preferences = (await endsSoon(reading))
      ? await reading
      : await read(CoreSitesReadingStrategy.CACHE_FIRST);

    return preferences[name];
  }

  async setUserPreference(name: string, value: string, siteId?: string): Promise<void> {
    await this.updateUserPreference(name, value, siteId);
  }

  /** Stores a preference; without a value, it is removed. */
  async updateUserPreference(name: string, value?: string, siteId?: string): Promise<void> {
    await this.updateUserPreferences([{ name, value }], undefined, siteId);
  }

  /** Stores several. `disableNotifications` also switches all of the person's notifications off, or on again. */
  async updateUserPreferences(
    preferences: CoreUserPreference[],
    disableNotifications?: boolean,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const changes = { preferences, disablenotifications: disableNotifications };
    await this.queueOf(site.id).run(() => savePreferences(site, changes));
  }

  async invalidatePreferences(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(PREFERENCES_KEY);
  }

  /** What was chosen last has to reach the site last. */
  private queueOf(siteId: string): CoreTaskQueue {
    const queue = this.savings.get(siteId) ?? new CoreTaskQueue();
    this.savings.set(siteId, queue);

    return queue;
  }
}

export const CoreUser = makeSingleton(CoreUserProvider);

const profileKey = (userId: number) => `CoreUser:profile:${userId}`;
const participantsKey = (courseId: number) => `CoreUser:participants:${courseId}`;

/** What is stored has them from then on, should the connection end. */
async function savePreferences(
  site: CoreSite,
  changes: SiteParams<'core_user_update_preferences'>,
): Promise<void> {
  try {
    requireDone(await site.write('core_user_update_preferences', changes, { canRepeat: true }));
  } catch (error) {
    // The site may have taken them all the same.
    await CoreUtils.ignoreErrors(site.invalidateWsCacheForKey(PREFERENCES_KEY));
    throw error;
  }
  const saved = Object.fromEntries(changes.preferences.map(({ name, value }) => [name, value]));
  await CoreUtils.ignoreErrors(
    // Those without a value go: JSON leaves them out.
    site.updateAnswers('core_user_get_preferences', {}, (stored) => Object.assign(stored, saved)),
  );
}

/** The site home is no course here: everybody belongs to it. */
function inCourse(site: CoreSite, userId: number, courseId?: number) {
  const isCourse = !!courseId && courseId !== site.getSiteHomeId();

  return { userid: userId, ...(isCourse && { courseid: courseId }) };
}

function participantsPreSets(courseId: number, { readingStrategy }: CoreSitesCommonWSOptions) {
  return {
    cacheKey: participantsKey(courseId),
    updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
    ...CoreSites.getReadingStrategyPreSets(readingStrategy),
  };
}

function toPage(
  { participants, total }: CoreUserParticipantsAnswer,
  offset: number,
): CoreUserParticipantsPage {
  return {
    participants,
    // An empty page ends the list, whatever the total says: people may leave while it is read.
    canLoadMore: participants.length > 0 && offset + participants.length < total,
  };
}
