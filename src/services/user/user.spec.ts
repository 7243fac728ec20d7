/*
 * Exercises preferences, participants, profiles and names against a pretended site. A test puts
 * functions into the answers of that site, then looks at what CoreUser returns and which requests
 * were made. Several checks are about what is not asked again: stored values have to serve
 * offline, with a silent site and when profiles are old, until a renewal brings newer ones.
 */
import { CoreEvents } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CoreUser, PROFILES_RENEWED } from './user';
import { CoreUserHelper } from './user-helper';

describe('CoreUser', () => {
  let accounts: TestAccounts;

  beforeEach(async () => {
    accounts = new TestAccounts();
    await accounts.signIn('https://school.example');
  });

  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('knows all preferences once one was read, and new ones at once', async () => {
    const { answers, requests } = accounts.sites;
    const preferences: Record<string, string> = { forum_displaymode: '3', quiz_timerhidden: '1' };
    answers.core_user_get_preferences = () => preferences;
    answers.core_user_update_preferences = (changes) => {
      // The answer keeps state as a site would: a change without a value removes the preference,
      // and a later read gets what was written.
      changes.preferences.forEach(({ name, value }) =>
        value === undefined ? delete preferences[name] : (preferences[name] = value),
      );
      return { status: true };
    };

    expect(await CoreUser.getUserPreference('forum_displaymode')).toBe('3');
    const before = requests.length;
    expect(await CoreUser.getUserPreference('quiz_timerhidden')).toBe('1');
    expect(requests.length).toBe(before);

    await CoreUser.setUserPreference('quiz_timerhidden', '0');
    await CoreUser.updateUserPreference('forum_displaymode');
    accounts.sites.isOffline = true;
    expect(await CoreUser.getUserPreference('quiz_timerhidden')).toBe('0');
    expect(await CoreUser.getUserPreference('forum_displaymode')).toBeUndefined();
    accounts.sites.isOffline = false;

    // Nor does a silent site keep anybody waiting for what is known.
    await CoreUser.invalidatePreferences();
    // This request never ends, and the mocked timeoutPromise fails at once in place of a real
    // wait; the stored "0" is then the answer.
    answers.core_user_get_preferences = () => new Promise(() => {});
    vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('too long'));
    expect(await CoreUser.getUserPreference('quiz_timerhidden')).toBe('0');

    // A refused change must not pass for a saved one: the warning's message becomes the error.
    answers.core_user_update_preferences = () => ({
      status: false,
      warnings: [{ warningcode: 'locked', message: 'The school decides this.' }],
    });
    await expect(CoreUser.setUserPreference('theme', 'dark')).rejects.toThrow('The school decides');
  });

  it('saves two quick choices in their order, though the site is slow with the first', async () => {
    const arrived: (string | undefined)[] = [];
    accounts.sites.answers.core_user_update_preferences = async ({ preferences: [{ value }] }) => {
      // The first choice is held back for 20 ms before it is noted. Sent side by side, "last"
      // would arrive first and the site would end up with the older choice.
      await (value === 'first' && CoreWait.wait(20));
      arrived.push(value);
      return { status: true };
    };
    await Promise.all(
      ['first', 'last'].map((value) => CoreUser.setUserPreference('quiz_timerhidden', value)),
    );
    expect(arrived).toEqual(['first', 'last']);
  });

  it('reads participants page by page until there are no more', async () => {
    const all = Array.from({ length: 5 }, (_, index) => ({ id: index, fullname: `P${index}` }));
    const page = ({ offset, limit }: { offset: number; limit: number }) => ({
      participants: all.slice(offset, offset + limit),
      total: all.length,
    });
    accounts.sites.answers.core_user_get_participants = page;
    accounts.sites.answers.core_user_search_participants = page;

    // The numbers are course, offset and limit: 3 of 5 people leave more, and from offset 3 the
    // last two come. Searching counts pages from 0, so page 2 with 2 people each starts at offset
    // 4.
    const first = await CoreUser.getParticipants(2, 0, 3);
    const second = await CoreUser.getParticipants(2, 3, 3);
    const third = await CoreUser.searchParticipants(2, 'P', { page: 2, perPage: 2 });
    expect([first, second, third].map(({ canLoadMore }) => canLoadMore)).toEqual([
      true,
      false,
      false,
    ]);
    expect(third.participants).toEqual([all[4]]);
  });

  it('reads profiles of the site and of a course, and names those that nobody may see', async () => {
    // What is renewed later would meet the next test.
    vi.spyOn(CoreWait, 'wait').mockReturnValue(new Promise(() => {}));
    const asked = vi.fn();
    accounts.sites.answers.core_user_get_profile = (params) => {
      asked(params);
      if (params.userid === 8) {
        throw new Refusal('userdeleted');
      }
      return { id: params.userid, fullname: 'Budi Santoso' };
    };

    // No course, 0 and 1 all mean the profile of the site and share one request; course 2 has a
    // profile of its own.
    for (const courseId of [undefined, 0, 1, 2]) {
      await CoreUser.getProfile(3, courseId);
    }
    expect(asked.mock.calls).toEqual([[{ userid: 3 }], [{ userid: 3, courseid: 2 }]]);
    // Forgetting the person also drops the profile within course 2, so a third request follows.
    await CoreUser.invalidateUserCache(3);
    await CoreUser.getProfile(3, 2);
    expect(asked).toHaveBeenCalledTimes(3);

    expect(await CoreUser.getUserFullNameWithDefault(3)).toBe('Budi Santoso');
    expect(await CoreUser.getUserFullNameWithDefault(8)).toBe('core.unknownperson');
    expect(await CoreUserHelper.getUserInitialsFromParts({ userId: 3 })).toBe('BS');
  });
});

it('shows people as they are stored, and tells of a new name once the site has it', async () => {
  // Just the date is faked, so that an hour can pass at once while real timers keep vi.waitFor
  // polling.
  vi.useFakeTimers({ toFake: ['Date'] });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const gathering = Promise.withResolvers<void>();
  // The pause in which renewals gather ends when the test resolves this promise.
  vi.spyOn(CoreWait, 'wait').mockReturnValue(gathering.promise);
  const asked = vi.fn();
  let name = 'Before';
  accounts.sites.answers.core_user_get_profile = ({ userid }) => {
    asked(userid);
    return { id: userid, fullname: `${name} ${userid}` };
  };
  const show = () =>
    Promise.all([3, 4, 3].map(async (id) => (await CoreUser.getProfile(id, 0, true)).fullname));
  await show();
  name = 'After';
  vi.setSystemTime(Date.now() + 3_600_000);
  asked.mockClear();

  const renewed = new Set<number>();
  CoreEvents.on(
    PROFILES_RENEWED,
    ({ userIds }) => userIds.forEach((id) => renewed.add(id)),
    siteId,
  );
  // The profiles are an hour old, yet come as stored and without a request. After the pause, 3 and
  // 4 are asked for once each, though 3 was shown twice: renewals are kept by site and id.
  expect(await show()).toEqual(['Before 3', 'Before 4', 'Before 3']);
  expect(asked).not.toHaveBeenCalled();
  gathering.resolve();
  await vi.waitFor(() => expect(renewed).toEqual(new Set([3, 4])));
  expect(await show()).toEqual(['After 3', 'After 4', 'After 3']);
  expect(asked).toHaveBeenCalledTimes(2);
  // The clean-up in the describe above doesn't cover this test.
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('CoreUserHelper', () => {
  // "Juan Carlos de la Cruz" gives its first and last word, "Suharto" one letter, as both are the
  // same. 王 comes before 小明 since it stands first in the full name. Signs that belong to a letter
  // stay with it, and quotation marks are skipped.
  it.each([
    [{ firstname: 'Siti', lastname: 'rahmawati', fullname: 'Siti rahmawati' }, 'SR'],
    [{ firstname: 'Muhammad Fadhil', lastname: 'Al-Ghifari' }, 'MA'],
    [{ fullname: 'Juan Carlos de la Cruz' }, 'JC'],
    [{ fullname: 'Suharto' }, 'S'],
    [{ firstname: '小明', lastname: '王', fullname: '王小明' }, '王小'],
    [{ firstname: 'E\u0301lodie', lastname: '“Ångström”' }, 'E\u0301Å'],
    [{ fullname: 'क्षितिज शर्मा' }, 'क्षिश'],
    [{ firstname: 'محمد', lastname: 'علي' }, 'مع'],
    [{ fullname: '  …  ' }, ''],
    [{}, ''],
  ])('makes initials of %o: %s', async (parts, initials) => {
    expect(await CoreUserHelper.getUserInitialsFromParts(parts)).toBe(initials);
  });

  it('names roles and time zones', () => {
    const roles = ['Teacher', 'Guide'].map((name, roleid) => ({ roleid, name, shortname: '' }));
    expect(CoreUserHelper.formatRoleList(roles)).toBe('Teacher, Guide');

    // "5.5" is 330 minutes, thus 05:30. "99" is beyond 14 hours and stays as it is, and so does
    // the empty text, which Number would take for 0.
    const zones = ['Asia/Jakarta', '0', '5.5', '-3.0', '99', ''];
    expect(zones.map((zone) => CoreUserHelper.translateLegacyTimezone(zone))).toEqual([
      'Asia/Jakarta',
      'UTC',
      'UTC+05:30',
      'UTC-03:00',
      '99',
      '',
    ]);
  });
});
