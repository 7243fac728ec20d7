/** A handler whose code loads when one of its lazy methods is first called. */
export type CoreLazyInstance<Instance extends object> = Instance & {
  /** Gives the members that are answered at once, such as `name`. */
  setEagerInstance(instance: Partial<Instance>): void;
  /** Names the methods that load the real instance and forward to it. */
  setLazyMethods(methods: (keyof Instance & string)[]): void;
};

/** Stands in for a handler that `load` brings in at its first use. */
export function createLazyInstance<Instance extends object>(
  load: () => Promise<Instance>,
): CoreLazyInstance<Instance> {
  let loading: Promise<Instance> | undefined;
  const getInstance = () => {
    // After a failure, as without a connection, the next call tries again.
    loading ??= load().catch((error) => {
      loading = undefined;
      throw error;
    });
    return loading;
  };

  const lazyInstance = {
    setEagerInstance(instance: Partial<Instance>): void {
      Object.setPrototypeOf(lazyInstance, instance);
    },
    setLazyMethods(methods: (keyof Instance & string)[]): void {
      for (const method of methods) {
        const call = async (...args: unknown[]) => {
          const instance = (await getInstance()) as Record<string, (...args: unknown[]) => unknown>;
          return instance[method](...args);
        };
        Object.assign(lazyInstance, { [method]: call });
      }
    },
  };

  return lazyInstance as CoreLazyInstance<Instance>;
}
