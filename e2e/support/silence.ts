import type { Page } from '@playwright/test';

export interface Silence {
  /** Resolves when the site was asked. */
  begun: Promise<void>;
  /** Lets the answer come. Resolves once the page has it, or wants it no more. */
  end(): Promise<void>;
}

/** The site keeps silent to the next call like this, alone or among others, for as long as a test wants. */
export async function keepSilent(
  page: Page,
  call: RegExp,
  /** Whether the site does what it is asked before the silence, or after it. */
  { afterWork = false } = {},
): Promise<Silence> {
  const [begun, ending, ended] = [0, 1, 2].map(() => Promise.withResolvers<void>());
  let isNext = true;
  await page.route('**/webservice/**', async (route) => {
    const request = route.request();
    if (!isNext || !call.test(`${request.url()} ${request.postData()}`)) {
      return route.fallback();
    }
    isNext = false;
    const response = afterWork ? await route.fetch() : undefined;
    begun.resolve();
    await ending.promise;
    await (response ? route.fulfill({ response }) : route.continue());
    await (await request.response())?.finished();
    ended.resolve();
  });

  return {
    begun: begun.promise,
    end: () => {
      ending.resolve();
      return ended.promise;
    },
  };
}
