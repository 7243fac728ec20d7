import { TestAccounts } from '@/testing/accounts';
import { CoreGroups, CoreGroupsProvider } from './groups';

const { NOGROUPS, SEPARATEGROUPS, VISIBLEGROUPS } = CoreGroupsProvider;
const groups = [
  { id: 3, name: 'A' },
  { id: 4, name: 'B' },
];

describe('CoreGroups', () => {
  it.each([
    ['no groups', NOGROUPS, false, true, [], 0],
    ['visible groups', VISIBLEGROUPS, false, false, [0, 3, 4], 0],
    ['separate groups, for a teacher', SEPARATEGROUPS, true, false, [0, 3, 4], 0],
    ['separate groups', SEPARATEGROUPS, false, false, [3, 4], 3],
    ['separate groups, seen together', SEPARATEGROUPS, false, true, [0, 3, 4], 0],
  ])(
    'offers what may be chosen: %s',
    async (_, groupmode, canaccessallgroups, addAll, ids, first) => {
      const accounts = new TestAccounts();
      accounts.sites.answers.core_group_get_activity_groups = () => ({
        groupmode,
        groups,
        canaccessallgroups,
      });
      await accounts.signIn('https://school.example');

      const info = await CoreGroups.getActivityGroupInfo(7, addAll);
      expect(info.groups.map(({ id }) => id)).toEqual(ids);
      expect(CoreGroups.validateGroupId(99, info)).toBe(first);
      expect(CoreGroups.validateGroupId(4, info)).toBe(ids.includes(4) ? 4 : 0);
    },
  );
});
