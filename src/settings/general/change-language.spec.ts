import type { CoreAlertHandle, CoreAlertOptions } from '@/services/dialogs/alert';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreLang } from '@/services/lang/lang';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { changeLanguage } from './change-language';

describe('another language', () => {
  const invalidateWsCache = vi.fn(() => Promise.reject(new Error('no database')));
  const announced = vi.fn();
  const dismiss = vi.fn(async () => {});
  let language: string;
  let dialog: CoreAlertOptions;

  beforeEach(() => {
    vi.clearAllMocks();
    vi.useFakeTimers();
    language = 'en';
    CoreConstants.CONFIG = {
      languages: { id: 'Bahasa Indonesia' },
    } as Partial<CoreAppConfig> as CoreAppConfig;
    vi.spyOn(CoreLang, 'getCurrentLanguage').mockImplementation(async () => language);
    vi.spyOn(CoreLang, 'changeCurrentLanguage').mockImplementation(async (code) => {
      language = code;
    });
    vi.spyOn(CoreSites, 'getSitesInstances').mockResolvedValue([
      { invalidateWsCache, isLoggedOut: () => true } as Partial<CoreSite> as CoreSite,
    ]);
    vi.spyOn(CoreNavigator, 'navigate').mockResolvedValue(true);
    vi.spyOn(CoreDomUtils, 'showAlertWithOptions').mockImplementation(async (options) => {
      dialog = options;
      return { dismiss } as Partial<CoreAlertHandle> as CoreAlertHandle;
    });
    CoreEvents.on(CoreEvents.LANGUAGE_CHANGED, announced);
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  const choose = async (answer: () => unknown) => {
    const result = changeLanguage('id');
    await vi.advanceTimersByTimeAsync(9000);
    answer();
    await vi.advanceTimersByTimeAsync(2000);
    return result;
  };

  it.each([
    ['is taken back by the first button', () => dialog.buttons[0].handler!(undefined), 'en', 0],
    ['is kept by the second', () => dialog.buttons[1].handler!(undefined), 'id', 0],
    ['is kept by waiting', () => {}, 'id', 1],
  ])('%s', async (_, answer, expected, dismissals) => {
    expect(await choose(answer)).toBe(expected);
    expect(language).toBe(expected);
    expect(dismiss).toHaveBeenCalledTimes(dismissals);
    expect(announced.mock.calls).toEqual(expected === 'id' ? [['id']] : []);
    expect(invalidateWsCache).toHaveBeenCalledTimes(expected === 'id' ? 1 : 0);
  });

  it('that cannot be loaded is no choice', async () => {
    vi.spyOn(CoreLang, 'changeCurrentLanguage').mockRejectedValue(new Error('offline'));
    const showError = vi.spyOn(CoreDomUtils, 'showErrorModalDefault').mockResolvedValue(undefined);
    expect(await changeLanguage('id')).toBe('en');
    expect(showError).toHaveBeenCalledOnce();
    expect(CoreDomUtils.showAlertWithOptions).not.toHaveBeenCalled();
  });
});
