import { CoreScreen } from './screen';

function resize(width: number, height: number): void {
  vi.stubGlobal('innerWidth', width);
  vi.stubGlobal('innerHeight', height);
  window.dispatchEvent(new Event('resize'));
}

describe('CoreScreen', () => {
  afterEach(() => vi.unstubAllGlobals());

  it('follows the width of the window on a large screen', () => {
    vi.stubGlobal('screen', { width: 1920, height: 1080 });
    resize(1200, 900);
    const layouts: string[] = [];
    CoreScreen.layoutObservable.subscribe((layout) => layouts.push(layout));

    [1100, 700, 600, 768].forEach((width) => resize(width, 900));

    expect(layouts).toEqual(['mobile', 'tablet']);
    expect([CoreScreen.isMobile, CoreScreen.isTablet]).toEqual([false, true]);
  });

  it('keeps the layout of a phone that is turned, and tells the orientation', () => {
    vi.stubGlobal('screen', { width: 390, height: 844 });
    resize(390, 844);
    const orientations: string[] = [];
    CoreScreen.orientationObservable.subscribe((orientation) => orientations.push(orientation));

    resize(844, 390);

    expect(CoreScreen.isMobile).toBe(true);
    expect(CoreScreen.isLandscape).toBe(true);
    expect(orientations).toEqual(['landscape']);
  });
});
