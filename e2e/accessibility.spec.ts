import { accessibilityFaults } from './support/accessibility.ts';
import { screens } from './support/screens.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const looks = [
  { width: 390, height: 844, colorScheme: 'light', direction: 'ltr' },
  { width: 1280, height: 800, colorScheme: 'dark', direction: 'rtl' },
] as const;

for (const { name, path, who = 'student' } of screens) {
  test(`everybody can use "${name}"`, async ({ page, server, site }) => {
    server.configuration.forceColorScheme = 'system';
    if (who) {
      await signIn(page, site, who);
    }
    await page.goto(path);
    for (const { width, height, colorScheme, direction } of looks) {
      await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
      await page.setViewportSize({ width, height });
      await page.evaluate((dir) => (document.dir = dir), direction);
      await page.locator('ion-content').first().waitFor();
      await expect(page.locator('[aria-busy=true]:visible, #start')).toHaveCount(0);
      expect(await accessibilityFaults(page)).toEqual([]);
    }
  });
}
