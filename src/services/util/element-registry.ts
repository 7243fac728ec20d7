import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreWait } from './wait';

/** Keeps one piece that never gets ready from blocking those who wait. */
const LONGEST_WAIT = 5000;

/** A component that others can wait for. */
export interface CoreReadyComponent {
  ready?(): Promise<unknown>;
}

/** Knows which component owns an element, so that code that holds only the element can wait for it. */
@Injectable({ providedIn: 'root' })
export class CoreElementRegistryProvider {
  private readonly owners = new WeakMap<Element, CoreReadyComponent>();

  /** Remembers the component that owns a host element. */
  register(element: Element, instance: CoreReadyComponent): void {
    this.owners.set(element, instance);
  }

  /** Resolves when all registered components inside the element (that match the selector) are ready, or after 5 s. */
  async waitDirectivesReady(element: Element, selector = '*'): Promise<void> {
    const ready = Array.from(element.querySelectorAll(selector), async (inner) =>
      this.owners.get(inner)?.ready?.(),
    );

    await Promise.race([Promise.allSettled(ready), CoreWait.wait(LONGEST_WAIT)]);
  }
}

export const CoreElementRegistry = makeSingleton(CoreElementRegistryProvider);
