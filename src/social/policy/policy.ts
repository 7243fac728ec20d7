import { Injectable } from '@angular/core';

import { CoreLoginHelper } from '@/login/login-helper';
import { openSiteTask } from '@/login/site-task/open-site-task';
import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CorePolicySitePolicy } from './policy.contract';

/** Where people agree to a policy. */
export enum CorePolicyAgreementStyle {
  ConsentPage = 0,
  OwnPage = 1,
}

export enum CorePolicyStatus {
  Draft = 0,
  Active = 1,
  Archived = 2,
}

export const CORE_POLICY_PAGE_NAME = 'policy';
export const CORE_POLICY_SITE_POLICY_PAGE_NAME = 'sitepolicy';
export const CORE_POLICY_ACCEPTANCES_PAGE_NAME = 'acceptances';

const ACCEPTANCES = 'tool_policy_get_user_acceptances';
const CACHE_KEY = 'CorePolicy:acceptances';

/** The rules of a site, and who has agreed to them. */
@Injectable({ providedIn: 'root' })
export class CorePolicyProvider {
  /** Sites that wanted an answer, but asked nothing. */
  private readonly askedNothing = new Set<string>();

  /** Whether people can see their answers in the app, and change them. */
  async isManageAcceptancesAvailable(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(ACCEPTANCES);
  }

  /** The address of the site's policy, where it has only one. */
  async getSitePoliciesURL(siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const sitepolicy =
      (await site.getConfig('sitepolicy')) ||
      (await CoreLoginHelper.getEmailSignupSettings(site.getURL())).sitepolicy;

    // All sites have this page.
    return sitepolicy || `${site.getURL()}/user/policy.php`;
  }

  async getUserAcceptances({ siteId, readingStrategy }: CoreSitesCommonWSOptions = {}): Promise<
    CorePolicySitePolicy[]
  > {
    const preSets = CoreSites.getReadingStrategyPreSets(readingStrategy);
    const site = await CoreSites.getSite(siteId);

    return (await site.read(ACCEPTANCES, {}, { cacheKey: CACHE_KEY, ...preSets })).policies;
  }

  /** What somebody has to answer next: one policy that wants a page of its own, or all that share a form. */
  async getNextPendingPolicies(
    options?: CoreSitesCommonWSOptions,
  ): Promise<CorePolicySitePolicy[]> {
    const pending = (await this.getUserAcceptances(options)).filter(isPending);
    const hasOwnPage = ({ agreementstyle }: CorePolicySitePolicy) =>
      agreementstyle === CorePolicyAgreementStyle.OwnPage;

    return pending[0] && hasOwnPage(pending[0])
      ? [pending[0]]
      : pending.filter((policy) => !hasOwnPage(policy));
  }

  /** Sends answers by the ids of their versions: 1 to accept, 0 to decline. */
  async setUserAcceptances(answers: Record<number, number>, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const policies = Object.entries(answers).map(([id, status]) => ({
      versionid: Number(id),
      status,
    }));
    requireDone(await site.write('tool_policy_set_acceptances_status', { policies }));
    await this.invalidateAcceptances(siteId);
    this.askedNothing.delete(site.id);
  }

  /** The site wants an answer, but asks nothing. Answers whether that is new. */
  noteNothingAsked(siteId: string): boolean {
    const isNew = !this.askedNothing.has(siteId);
    this.askedNothing.add(siteId);

    return isNew;
  }

  /** Agrees to the policy of a site that has only one. */
  async acceptMandatorySitePolicies(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_user_agree_site_policy', {}));
  }

  async invalidateAcceptances(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(CACHE_KEY);
  }

  /** Has people of the current site answer its policies, without which it answers nothing else. */
  async goToAcceptSitePolicies(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await openSiteTask(siteId, `/${CORE_POLICY_PAGE_NAME}/${CORE_POLICY_SITE_POLICY_PAGE_NAME}`);
  }
}

export const CorePolicy = makeSingleton(CorePolicyProvider);

function isPending({ status, optional, acceptance }: CorePolicySitePolicy): boolean {
  return (
    status === CorePolicyStatus.Active && (!acceptance || (!optional && acceptance.status !== 1))
  );
}
