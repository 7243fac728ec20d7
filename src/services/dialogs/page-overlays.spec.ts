import { CoreLoadings } from './loadings';
import { PageOverlays } from './page-overlays';

it('is never below a loading sign, which may wait for its answer', async () => {
  const loading = await CoreLoadings.show();
  const staysOpen = () => new Promise(() => {});
  const modal = Object.assign(document.createElement('ion-modal'), {
    present: vi.fn(),
    onWillDismiss: staysOpen,
    onDidDismiss: staysOpen,
  });
  await PageOverlays.present(modal as never);

  expect(modal.present).toHaveBeenCalledOnce();
  await vi.waitFor(() => expect(document.querySelector('core-loading-overlay')).toBeNull());
  await loading.dismiss();
});
