import { makePolicyRows } from './policy-rows';
import type { CorePolicySitePolicy } from './policy.contract';

const version = (policyid: number, versionid: number, status: number, usermodified?: number) =>
  ({
    policyid,
    versionid,
    status,
    acceptance: usermodified && { status: 1, usermodified },
  }) as CorePolicySitePolicy;

it('shows the version of each policy that counts, else the newest, with the others below', () => {
  const rows = makePolicyRows(
    [
      version(9, 3, 2),
      version(9, 5, 1, 4),
      version(9, 4, 2),
      version(4, 2, 2),
      version(4, 7, 2, 8),
    ],
    4,
  );

  expect(
    rows.map(({ versionid, onBehalf, previousVersions }) => [
      versionid,
      onBehalf,
      previousVersions.map((row) => row.versionid),
    ]),
  ).toEqual([
    [7, true, [2]],
    [5, false, [3, 4]],
  ]);
});
