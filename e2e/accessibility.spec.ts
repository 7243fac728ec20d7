import { accessibilityFaults } from './support/accessibility.ts';
import { signInWithPlugins } from './support/plugins.ts';
import { screens, type Screen } from './support/screens.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const looks = [
  { width: 390, height: 844, colorScheme: 'light', direction: 'ltr' },
  { width: 1280, height: 800, colorScheme: 'dark', direction: 'rtl' },
] as const;

/** So that one test tells what is wrong with all of its screens. */
const expectSoftly = expect.configure({ soft: true, timeout: 15_000 * patience });

/** How many screens somebody looks at in one visit. */
const ONE_VISIT = 10;

/** What the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigate(path: string, options: { reset: boolean }): Promise<boolean> };
};

visits(screens.filter(({ hasPlugins }) => !hasPlugins)).forEach(testVisit);

test.describe('with plug-ins', () => {
  test.use({ isInstalled: true });
  visits(screens.filter(({ hasPlugins }) => hasPlugins)).forEach(testVisit);
});

function testVisit(visit: Screen[]): void {
  const [{ who = 'student', path: start, hasPlugins }] = visit;
  const names = visit.map(({ name }) => name).join(', ');

  test(`everybody can use: ${names}`, async ({ page, server, site }) => {
    test.setTimeout(120_000 * patience);
    server.configuration.forceColorScheme = 'system';
    if (who) {
      await (hasPlugins ? signInWithPlugins : signIn)(page, site, who);
    }
    await page.goto(start);
    await page.locator('ion-content').first().waitFor();
    for (const { name, path, prepare } of visit) {
      await prepare?.(site);
      await page.setViewportSize(looks[0]);
      await page.evaluate((to) => tavrekServices.CoreNavigator.navigate(to, { reset: true }), path);
      for (const { width, height, colorScheme, direction } of looks) {
        await page.emulateMedia({ colorScheme, reducedMotion: 'reduce' });
        await page.setViewportSize({ width, height });
        await page.evaluate((dir) => (document.dir = dir), direction);
        await page.locator('ion-content').filter({ visible: true }).first().waitFor();
        await expect(page.locator('[aria-busy=true]:visible, #start')).toHaveCount(0);
        // What is still moving into its place may look like a fault.
        await expectSoftly
          .poll(() => accessibilityFaults(page), { message: `${name}, ${colorScheme}` })
          .toEqual([]);
      }
    }
  });
}

/** The screens in groups of those that the same person looks at. */
function visits(all: Screen[]): Screen[][] {
  const everybody = [...new Set(all.map(({ who }) => who))];

  return everybody.flatMap((person) => {
    const own = all.filter(({ who }) => who === person);
    const count = Math.ceil(own.length / ONE_VISIT);

    return Array.from({ length: count }, (_, index) =>
      own.slice(index * ONE_VISIT, (index + 1) * ONE_VISIT),
    );
  });
}
