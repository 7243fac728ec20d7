import type { SiteDone, SiteFunction } from '../sites/protocol.contract';

declare global {
  interface SiteFunctions {
    /**
     * Has the caller's notifications pushed to a device. The site encrypts them with the keys of its address, and names
     * the account as the device does: in `site` of each message.
     */
    core_push_add_device: SiteFunction<
      { pushid: string; publickey: string; authkey: string; account: string },
      SiteDone
    >;
    core_push_remove_device: SiteFunction<{ pushid: string }, SiteDone>;
  }
}
