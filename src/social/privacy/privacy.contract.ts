import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** What somebody may do about their data. */
export interface CoreDataPrivacyAccessInfo {
  /** Whether they may write to the data protection officer. */
  cancontactdpo: boolean;
  cancreatedatadownloadrequest: boolean;
  cancreatedatadeletionrequest: boolean;
}

export interface CoreDataPrivacyRequestRecord {
  id: number;
  /** See `DATAREQUEST_TYPE_EXPORT` and the like. Sites may have others. */
  type: number;
  /** The site's name of the type. */
  typename: string;
  /** From 0, pending, to 10, deleted. Sites may have others. */
  status: number;
  /** The site's name of the status. */
  statuslabel: string;
  /** Seconds. */
  timecreated: number;
  requestedbyuser?: { id: number; fullname: string };
  /** Markup. */
  messagehtml: string;
  /** The data, once they can be fetched. */
  downloadlink?: string;
}

declare global {
  interface SiteFunctions {
    /** All that the person's page shows. The newest requests come first. */
    core_dataprivacy_get_requests: SiteFunction<
      Record<never, never>,
      { access: CoreDataPrivacyAccessInfo; requests: CoreDataPrivacyRequestRecord[] }
    >;
    /** `status` is false when the site took nothing. */
    core_dataprivacy_create_request: SiteFunction<{ type: number; comments: string }, SiteDone>;
    core_dataprivacy_cancel_request: SiteFunction<{ id: number }, SiteDone>;
    core_dataprivacy_contact_dpo: SiteFunction<{ message: string }, SiteDone>;
  }
}
