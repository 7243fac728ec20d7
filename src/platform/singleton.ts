import { type AbstractType, Injector, Type } from '@angular/core';

let injector: Injector | undefined;

/** Tells the app-wide accessors which injector holds their services: at start, with the features, in every unit test. */
export function setSingletonsInjector(value: Injector | undefined): void {
  injector = value;
}

/**
 * The injector behind the accessors. Those who ask for services by their class take them from here, and make components
 * with it that do: a feature may have replaced a service, which the injectors of pages don't know.
 */
export function getSingletonsInjector(): Injector {
  if (!injector) {
    throw new Error('A service was used before the app had started');
  }

  return injector;
}

/**
 * Turns a service class into its app-wide accessor: `export const CoreSites = makeSingleton(CoreSitesProvider)`.
 *
 * The accessor is a stand-in that asks the injector at every use. So nothing is built while files are imported,
 * a provider that replaces the service by a subclass holds everywhere, and a test never meets the service of another.
 * Services keep their private state in `private` fields: `#private` ones can't be reached through a stand-in.
 */
export function makeSingleton<Service extends object>(
  serviceClass: Type<Service> | AbstractType<Service>,
): Service {
  const service = () => getSingletonsInjector().get(serviceClass);

  return new Proxy({} as Service, {
    get: (_, name) => Reflect.get(service(), name),
    set: (_, name, value) => Reflect.set(service(), name, value),
    has: (_, name) => Reflect.has(service(), name),
    deleteProperty: (_, name) => Reflect.deleteProperty(service(), name),
    defineProperty: (_, name, descriptor) => Reflect.defineProperty(service(), name, descriptor),
    getOwnPropertyDescriptor: (_, name) => {
      const descriptor = Reflect.getOwnPropertyDescriptor(service(), name);
      return descriptor && { ...descriptor, configurable: true };
    },
    getPrototypeOf: () => Reflect.getPrototypeOf(service()),
  });
}
