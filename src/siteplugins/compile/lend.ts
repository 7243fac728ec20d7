import type { Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';

// What scripts add to the app by themselves leaves with their account, as the handlers that their plug-ins declare do.

interface Delegate {
  registerHandler(handler: unknown): void;
  unregisterHandler(handler: unknown): void;
}

/** A service as scripts get it. It isn't made before one uses it. */
export function lendService(service: Type<object>): object {
  const accessor = makeSingleton(service as Type<Delegate>);
  if (!('unregisterHandler' in service.prototype)) {
    return accessor;
  }

  return replacing(accessor, {
    registerHandler(handler) {
      accessor.registerHandler(handler);
      atLogout(() => accessor.unregisterHandler(handler));
    },
  });
}

/** The app's events as scripts get them. */
export function lendEvents(): typeof CoreEvents {
  const untilLogout = (observer: { off(): void }) => {
    const logout = atLogout(() => observer.off());

    return { off: () => [observer, logout].forEach((each) => each.off()) };
  };

  return replacing(CoreEvents, {
    on: (...args) => untilLogout(CoreEvents.on(...args)),
    onMultiple: (...args) => untilLogout(CoreEvents.onMultiple(...args)),
  });
}

function atLogout(end: () => void) {
  const observer = CoreEvents.on(CoreEvents.LOGOUT, () => {
    observer.off();
    end();
  });

  return observer;
}

const replacing = <Service extends object>(service: Service, own: Partial<Service>) =>
  new Proxy(service, {
    get: (_, name) => Reflect.get(Object.hasOwn(own, name) ? own : service, name),
  });
