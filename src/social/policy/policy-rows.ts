import { CorePolicyStatus } from './policy';
import type { CorePolicySitePolicy } from './policy.contract';

/** A version of a policy as the list of answers shows it. */
export interface PolicyRow extends CorePolicySitePolicy {
  hasAccepted: boolean;
  hasDeclined: boolean;
  /** Whether somebody else has answered. */
  onBehalf: boolean;
  /** The other versions of the policy. */
  previousVersions: PolicyRow[];
}

/** Groups versions by their policies. Each shows the version that counts, else its newest one. */
export function makePolicyRows(versions: CorePolicySitePolicy[], ownId: number): PolicyRow[] {
  const policies = Map.groupBy(
    versions.map((version) => makeRow(version, ownId)),
    ({ policyid }) => policyid,
  );

  return [...policies]
    .sort(([a], [b]) => a - b)
    .map(([, rows]) => {
      const active = rows.find(({ status }) => status === CorePolicyStatus.Active);
      const ordered = active ? rows : rows.toSorted((a, b) => b.versionid - a.versionid);
      const shown = active ?? ordered[0];

      return { ...shown, previousVersions: ordered.filter((row) => row !== shown) };
    });
}

function makeRow(version: CorePolicySitePolicy, ownId: number): PolicyRow {
  const { acceptance } = version;

  return {
    ...version,
    hasAccepted: acceptance?.status === 1,
    hasDeclined: acceptance?.status === 0,
    onBehalf: !!acceptance && acceptance.usermodified !== ownId,
    previousVersions: [],
  };
}
