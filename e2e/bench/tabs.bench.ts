import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { reportTime } from './report.ts';

const LIMIT = 100;

test('Switching the tabs of the main menu on a slow phone', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main');
  await page.getByText('Gamelan for beginners').first().waitFor();
  await page.getByRole('tab', { name: 'My courses' }).click();
  await page.getByText('Gamelan for beginners').filter({ visible: true }).first().waitFor();

  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const times = await page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const measured: number[] = [];
    const tabs = document.querySelectorAll<HTMLElement>('.mainmenu-tabs [role="tab"]');
    for (let switches = 0; switches < 20; switches++) {
      const shown = document.querySelector(
        '#mainmenu-page > ion-router-outlet > .ion-page:not(.ion-page-hidden)',
      )!;
      const start = performance.now();
      [...tabs].find((tab) => tab.ariaSelected !== 'true')!.click();
      while (!shown.matches('.ion-page-hidden')) {
        await nextFrame();
      }
      measured.push(performance.now() - start);
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
    return measured;
  });
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 });

  reportTime('Switching tabs at a quarter of the speed', times, LIMIT);
});
