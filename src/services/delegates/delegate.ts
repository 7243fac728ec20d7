import { BehaviorSubject } from 'rxjs';

import { CoreEvents } from '@/services/events/events';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger, type CoreLoggerInstance } from '@/services/util/logger';

/** What a feature registers with a delegate. */
export interface CoreDelegateHandler {
  /** Unique within the delegate. A site disables the handler by the delegate's name, "_" and this one. */
  name: string;
  /** Whether it works on the current site. A failure counts as no. */
  isEnabled(): Promise<boolean>;
}

/**
 * An area of the app to which features add something: they register handlers at start, and screens ask the delegate.
 *
 * It knows which handlers the current site has, and asks them anew whenever the account or its site changes.
 */
export abstract class CoreDelegate<Handler extends CoreDelegateHandler> {
  protected readonly logger: CoreLoggerInstance;
  protected featurePrefix: string;
  protected readonly handlers = new Map<string, Handler>();
  /** The enabled handlers by what they handle, in the order of their registration; nothing until they are known. */
  protected readonly enabledHandlers = new BehaviorSubject<
    ReadonlyMap<unknown, Handler> | undefined
  >(undefined);

  private lastUpdate: Promise<void> = Promise.resolve();

  /** `handles` is the member that says what a handler is for, such as "modName"; its name, if there is no other. */
  constructor(
    delegateName: string,
    private readonly handles: keyof Handler = 'name',
  ) {
    this.logger = CoreLogger.getInstance(delegateName);
    this.featurePrefix = `${delegateName}_`;
    const { LOGIN, SITE_UPDATED, LOGOUT } = CoreEvents;
    CoreEvents.onMultiple([LOGIN, SITE_UPDATED, LOGOUT], () => this.updateHandlers());
    void this.updateHandlers();
  }

  /** Adds a handler, in place of an earlier one with the same name. */
  registerHandler(handler: Handler): void {
    this.handlers.set(handler.name, handler);
    if (CoreSites.isLoggedIn()) {
      void this.updateHandlers();
    }
  }

  /** Takes a handler away, as that of a site's plug-in when its account is left. */
  unregisterHandler(handler: Handler): void {
    if (this.handlers.get(handler.name) === handler) {
      this.handlers.delete(handler.name);
      void this.updateHandlers();
    }
  }

  /** Whether there is a handler for this; with `enabledOnly`, one that the current site has. */
  hasHandler(handled: string, enabledOnly = false): boolean {
    return enabledOnly ? !!this.getHandler(handled) : this.findRegistered(handled).length > 0;
  }

  /** The name of the enabled handler for this; an empty text when there is none. */
  getHandlerName(handled: string): string {
    return this.getHandler(handled)?.name ?? '';
  }

  /** Asks all handlers again whether they are enabled. Resolves when the newest answers are known. */
  updateHandlers(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site) {
      this.lastUpdate = Promise.resolve();
      this.enabledHandlers.next(undefined);
      return this.lastUpdate;
    }

    const update: Promise<void> = this.findEnabled(site).then((enabled) => {
      const isOvertaken = update !== this.lastUpdate;
      return isOvertaken ? this.lastUpdate : this.enabledHandlers.next(enabled);
    });
    this.lastUpdate = update;

    return update;
  }

  /** Resolves when the handlers of the current site are known, for those who ask right after a login. */
  ready(): Promise<void> {
    return this.lastUpdate;
  }

  protected getHandler(handled: string): Handler | undefined {
    return this.enabledHandlers.value?.get(handled);
  }

  protected getEnabledHandlers(): Handler[] {
    return [...(this.enabledHandlers.value?.values() ?? [])];
  }

  /** All handlers for this, whether the current site has them or not. */
  protected findRegistered(handled: string): Handler[] {
    return [...this.handlers.values()].filter((handler) => handler[this.handles] === handled);
  }

  private async findEnabled(site: CoreSite): Promise<Map<unknown, Handler>> {
    const handlers = [...this.handlers.values()];
    const answers = await Promise.all(handlers.map((handler) => this.isEnabled(handler, site)));
    const enabled = new Map<unknown, Handler>();
    handlers.forEach((handler, index) => {
      const handled = handler[this.handles];
      if (answers[index] && !enabled.has(handled)) {
        enabled.set(handled, handler);
      }
    });

    return enabled;
  }

  private async isEnabled(handler: Handler, site: CoreSite): Promise<boolean> {
    try {
      // The name is read afterwards: a handler that stands in for another one takes that one's name.
      return (
        (await handler.isEnabled()) && !site.isFeatureDisabled(this.featurePrefix + handler.name)
      );
    } catch (error) {
      this.logger.warn(`${handler.name} could not tell whether it is enabled`, error);
      return false;
    }
  }
}

/** The order in which screens show what handlers give. */
export function byPriority(a: { priority?: number }, b: { priority?: number }): number {
  return (b.priority ?? 0) - (a.priority ?? 0);
}
