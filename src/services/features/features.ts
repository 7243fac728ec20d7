import {
  APP_INITIALIZER,
  createNgModule,
  EnvironmentInjector,
  inject,
  Injectable,
  InjectionToken,
  runInInjectionContext,
  Type,
} from '@angular/core';
import { Router, ROUTES } from '@angular/router';

import { makeSingleton, setSingletonsInjector } from '@/platform/singleton';
import { CoreLogger } from '@/services/util/logger';

/** Loads the module with the features for people who have an account. The app provides it. */
export const CORE_FEATURES = new InjectionToken<() => Promise<Type<unknown>>>('CORE_FEATURES');

/**
 * The features for people who have an account. They aren't part of the first screen: the first site that is opened, any
 * of its data, and links wait for them.
 */
@Injectable({ providedIn: 'root' })
export class CoreFeaturesProvider {
  private readonly app = inject(EnvironmentInjector);
  private readonly loadModule = inject(CORE_FEATURES, { optional: true });
  private features?: EnvironmentInjector;
  private loading?: Promise<void>;

  /** Loads them and lets them register their handlers, once. */
  load(): Promise<void> {
    this.loading ??= this.start().catch((error) => {
      // As without a connection: the next call tries again.
      this.loading = undefined;
      throw error;
    });

    return this.loading;
  }

  /** What all features have provided for a list, such as their routes or tables. */
  collect<Entry>(list: InjectionToken<Entry[]>): Entry[] {
    return [...this.app.get(list, []), ...this.provided(list)];
  }

  private async start(): Promise<void> {
    const module = await this.loadModule?.();
    if (!module) {
      return;
    }

    this.features = createNgModule(module, this.app).injector as EnvironmentInjector;
    // Features may replace services, too.
    setSingletonsInjector(this.features);
    // Added in place: with a new configuration, the router would build the open pages anew.
    this.app.get(Router).config.push(...this.provided(ROUTES).flat());
    for (const initialize of this.provided(APP_INITIALIZER)) {
      void this.initialize(initialize);
    }
  }

  private provided<Entry>(
    list: InjectionToken<Entry[]> | InjectionToken<readonly Entry[]>,
  ): Entry[] {
    return [...(this.features?.get<readonly Entry[] | null>(list, null, { self: true }) ?? [])];
  }

  /** Nobody waits for what takes longer: it may itself need a site. A feature that fails leaves the others alone. */
  private async initialize(start: () => unknown): Promise<void> {
    try {
      await runInInjectionContext(this.features!, start);
    } catch (error) {
      CoreLogger.getInstance('CoreFeatures').error('A feature could not start', error);
    }
  }
}

export const CoreFeatures = makeSingleton(CoreFeaturesProvider);
