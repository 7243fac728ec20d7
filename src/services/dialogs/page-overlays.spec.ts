import { CoreLoadings } from './loadings';
import { PageOverlays } from './page-overlays';

it('is never below a loading sign, which comes back when its work goes on with the answer', async () => {
  const loading = await CoreLoadings.show();
  const sign = () => document.querySelector('core-loading-overlay dialog');
  const { promise: closed, resolve: close } = Promise.withResolvers<void>();
  const modal = Object.assign(document.createElement('ion-modal'), {
    present: vi.fn(),
    onWillDismiss: () => closed,
    onDidDismiss: () => closed,
  });
  await PageOverlays.present(modal as never);
  expect(modal.present).toHaveBeenCalledOnce();
  expect(sign()).toBeNull();

  close();
  await vi.waitFor(() => expect(sign()).not.toBeNull());
  await loading.dismiss();
});
