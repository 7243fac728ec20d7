import { CoreStorage } from '@/services/config/storage';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { type CoreToastOptions, CoreToasts } from '@/services/dialogs/toasts';
import { CoreWS } from '@/services/sites/ws';
import { ZelmarAppRatings } from './app-ratings';

it('asks until somebody has answered, at most once a day, and keeps feedback that was not sent', async () => {
  CoreConstants.CONFIG = { appstores: {}, appServicesUrl: 'x', app_id: 'app' } as CoreAppConfig;
  const toast = vi.spyOn(CoreToasts, 'show').mockResolvedValue({ dismiss: async () => {} });
  const prompt = vi.spyOn(CoreDomUtils, 'showTextareaPrompt').mockResolvedValue(undefined);
  const showError = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined as never);
  const send = vi.spyOn(CoreWS, 'callAjax').mockRejectedValueOnce(new Error('offline'));
  const press = (name: string) =>
    (toast.mock.lastCall![0] as CoreToastOptions)
      .buttons!.map((one) => (typeof one === 'string' ? undefined : one))
      .find((one) => one?.text === name)!.handler!();

  await ZelmarAppRatings.rateTheApp();
  await press('zelmar.remindmelater');
  expect(await ZelmarAppRatings.shouldOpenAppRate()).toBe(false);
  await CoreStorage.set('app_rated', { completed: false, timemodified: 1000 });
  expect(await ZelmarAppRatings.shouldOpenAppRate()).toBe(true);

  // There is no store: people who like the app tell its makers.
  press('core.yes');
  expect(prompt.mock.lastCall![0]).toBe('zelmar.ratetheapp_feedbackok');
  const submit = prompt.mock.lastCall![2].find(({ text }) => text === 'core.send')!.handler!;
  await expect(submit('More colours')).rejects.toThrow('offline');
  expect(showError).toHaveBeenCalledOnce();
  expect(await ZelmarAppRatings.shouldOpenAppRate()).toBe(true);

  send.mockResolvedValue({ status: true });
  await submit('More colours');
  expect(await ZelmarAppRatings.shouldOpenAppRate()).toBe(false);
});
