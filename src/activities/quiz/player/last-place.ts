/**
 * The page of an attempt on which this tab is, for when it loads again. Whoever comes back in any other way goes on where
 * the site has seen them last, which may have been on another device.
 */
export class LastPlace {
  private readonly key: string;

  constructor(siteId: string, attemptId: number) {
    this.key = `AddonModQuizPlace:${siteId}:${attemptId}`;
  }

  get(): number | undefined {
    const page = sessionStorage.getItem(this.key);

    return page === null ? undefined : Number(page);
  }

  set(page: number): void {
    sessionStorage.setItem(this.key, String(page));
  }

  forget(): void {
    sessionStorage.removeItem(this.key);
  }
}
