import { CorePlatform } from '@/platform/platform';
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

it('closes with the back button of phones where that would lead out of the app, unless somebody wants to stay', async () => {
  const watchers: { onclose?: () => void; destroy(): void }[] = [];
  const CloseWatcher = vi.fn(function (this: (typeof watchers)[number]) {
    this.destroy = vi.fn();
    watchers.push(this);
  });
  vi.stubGlobal('CloseWatcher', CloseWatcher);
  vi.spyOn(CorePlatform, 'isMobile').mockReturnValue(true);
  const dismiss = vi.fn().mockResolvedValueOnce(false);
  const open = (present: () => Promise<void>) => {
    const { promise: closed, resolve: close } = Promise.withResolvers<void>();
    dismiss.mockImplementation(async () => close());

    return PageOverlays.present(
      Object.assign(document.createElement('ion-modal'), {
        ...{ present, dismiss, onWillDismiss: () => closed, onDidDismiss: () => closed },
      }) as never,
    );
  };
  await open(async () => {});

  watchers[0].onclose!();
  await vi.waitFor(() => expect(watchers).toHaveLength(2));
  watchers[1].onclose!();
  await vi.waitFor(() => expect(watchers[1].destroy).toHaveBeenCalled());
  expect(dismiss).toHaveBeenCalledTimes(2);
  expect(watchers).toHaveLength(2);

  // One that can't start takes no press away from the page.
  await expect(open(() => Promise.reject(new Error('Broken')))).rejects.toThrow('Broken');
  expect(watchers[2].destroy).toHaveBeenCalled();
});
