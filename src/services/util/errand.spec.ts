/*
 * Holds back an answer, gives the errand up through its loading dialog, and only then lets the
 * answer arrive.
 */
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreErrand } from './errand';

it('lets people give up what a silent site keeps from leading on, and then leads them nowhere', async () => {
  const { promise: answer, resolve } = Promise.withResolvers<void>();
  const { promise: end, resolve: noteEnd } = Promise.withResolvers<unknown[]>();
  const errand = CoreErrand.run(async () => {
    const loading = await CoreLoadings.show();
    await answer;
    const isOpened = await CoreNavigator.navigate('/main');
    // The errand has already been rejected by then, so what it returned would be lost; a second
    // promise carries the results out.
    noteEnd([isOpened, await CoreDomUtils.showErrorModal('Too late')]);
    await loading.dismiss();
  });
  const sign = () => document.querySelector('core-loading-overlay dialog');
  await vi.waitFor(() => expect(sign()).not.toBeNull());
  sign()!.dispatchEvent(new Event('cancel', { cancelable: true }));

  await expect(errand).rejects.toThrow();
  await vi.waitFor(() => expect(sign()).toBeNull());
  resolve();
  // The operation still runs to its end, but no page opens and no error is shown.
  expect(await end).toEqual([false, undefined]);
});
