import AxeBuilder from '@axe-core/playwright';

import { screens } from './support/screens.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const looks = [
  { width: 390, height: 844, scheme: 'light', direction: 'ltr' },
  { width: 1280, height: 800, scheme: 'dark', direction: 'rtl' },
] as const;

for (const { name, path, who = 'student' } of screens) {
  test(`everybody can use "${name}"`, async ({ page, server, site }) => {
    await page.emulateMedia({ reducedMotion: 'reduce' });
    if (who) {
      await signIn(page, site, who);
    }
    for (const { width, height, scheme, direction } of looks) {
      await page.setViewportSize({ width, height });
      server.configuration.forceColorScheme = scheme;
      await page.goto(path);
      await page.locator('ion-content').first().waitFor();
      await expect(page.locator('[aria-busy=true]:visible, #start')).toHaveCount(0);
      await page.evaluate((dir) => (document.dir = dir), direction);
      const { violations } = await new AxeBuilder({ page }).analyze();
      expect(violations.map(({ id, nodes }) => [id, nodes[0].html])).toEqual([]);
    }
  });
}
