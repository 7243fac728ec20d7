import { CorePlatform } from './platform';

describe('CorePlatform', () => {
  it.each([
    ['Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148', 5, true, false],
    ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari/605.1.15', 5, true, true],
    ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Safari/605.1.15', 0, false, false],
    ['Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/140.0 Mobile Safari/537.36', 5, true, false],
    ['Mozilla/5.0 (Linux; Android 14; SM-X700) Chrome/140.0 Safari/537.36', 5, true, true],
    ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/140.0 Safari/537.36', 10, false, false],
  ])('tells phones, tablets and computers apart: %s', (userAgent, touches, isMobile, isTablet) => {
    vi.stubGlobal('navigator', { userAgent, maxTouchPoints: touches });

    expect([CorePlatform.isMobile(), CorePlatform.is('tablet')]).toEqual([isMobile, isTablet]);
    vi.unstubAllGlobals();
  });

  it('tells when the app goes and comes back', () => {
    const signals: string[] = [];
    const visibility = vi.spyOn(document, 'visibilityState', 'get');
    CorePlatform.pause.subscribe(() => signals.push('pause'));
    CorePlatform.resume.subscribe(() => signals.push('resume'));

    for (const state of ['hidden', 'visible'] as const) {
      visibility.mockReturnValue(state);
      document.dispatchEvent(new Event('visibilitychange'));
    }
    visibility.mockRestore();

    expect(signals).toEqual(['pause', 'resume']);
  });
});
