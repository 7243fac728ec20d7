const WAIT = 2000;

/** Loads the page that people open most, while nothing else is going on, so that the first course opens quickly. */
export function preloadCoursePage(): void {
  const load = () =>
    void Promise.all([
      import('./course-lazy.module'),
      import('./contents/index-page'),
      import('./contents/contents-lazy.module'),
    ]).catch(() => undefined);

  setTimeout(() => ('requestIdleCallback' in window ? requestIdleCallback(load) : load()), WAIT);
}
