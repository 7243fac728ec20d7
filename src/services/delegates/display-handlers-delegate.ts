import { filter, map, type Observable, shareReplay } from 'rxjs';

import { byPriority, CoreDelegate, type CoreDelegateHandler } from './delegate';

export interface CoreDisplayHandler<Data> extends CoreDelegateHandler {
  /** Higher ones come first. */
  priority?: number;
  /** What screens show. A handler that keeps the record can change it later: the screens show that. */
  getDisplayData(): Data;
}

/** A delegate whose handlers each add one entry to a list, such as the tabs of the main menu. */
export abstract class CoreDisplayHandlersDelegate<
  Data extends { priority?: number },
  Handler extends CoreDisplayHandler<Data> = CoreDisplayHandler<Data>,
> extends CoreDelegate<Handler> {
  private readonly entries = this.enabledHandlers.pipe(
    map((handlers) => handlers && this.collectDisplayData([...handlers.values()])),
    shareReplay(1),
  );

  /** The entries of the current site, highest priority first, and again whenever they change. */
  getHandlersObservable(): Observable<Data[]> {
    return this.entries.pipe(filter((entries) => entries !== undefined));
  }

  /** Whether the entries of the current site are known. */
  areHandlersLoaded(): boolean {
    return !!this.enabledHandlers.value;
  }

  /** The handlers' own records, never copies: they change in place. */
  protected collectDisplayData(handlers: Handler[]): Data[] {
    return handlers
      .flatMap((handler) => {
        try {
          const data = handler.getDisplayData();
          data.priority ??= handler.priority;
          return [data];
        } catch (error) {
          this.logger.error(`${handler.name} has nothing to show`, error);
          return [];
        }
      })
      .sort(byPriority);
  }
}
