import type { CoreSitePluginsHandler } from '../handler';
import type { CoreSitePluginsDelegateName } from '../siteplugins.contract';

/** Registers a handler with a delegate, for as long as the account has the plug-in. */
export type JoinDelegate = <Handler>(
  delegate: {
    registerHandler(handler: Handler): void;
    unregisterHandler(handler: Handler): void;
    ready?(): Promise<void>;
  },
  handler: NoInfer<Handler>,
) => void;

/** How the handlers of one kind become part of the app. */
export interface CoreSitePluginsKind<Delegate extends CoreSitePluginsDelegateName> {
  /** Whether `method` is called once at the start, without arguments, and not by each place that shows it. */
  isRenderedAtStart?: boolean;
  /** Whether all that it adds is a way to the content of its `method`. Without one it isn't there. */
  leadsToMethod?: boolean;
  /** Also called for a handler that couldn't start, so that it has a place in which to say so. */
  register(handler: CoreSitePluginsHandler<Delegate>, join: JoinDelegate): void;
}
