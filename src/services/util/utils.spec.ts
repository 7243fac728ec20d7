/*
 * Checks `CoreUtils` through its public methods, with tables of inputs for the pure helpers and
 * spies where a browser window, a dialog or the network would be needed. The helpers are shared by
 * all tests, and so are the spies, the clock and the language of the document, so these three are
 * put back after each test. Number and country tests set the language themselves before they call.
 * The last tests replace `BrowserWindows`, `CoreDomUtils` or `window.open`, and follow an address
 * from the call to the window or to the error.
 */
import { Subject } from 'rxjs';

import { BrowserWindows, type InAppBrowserWindow } from '@/platform/browser-windows';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError, CoreError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from './utils';

/**
 * A function rather than one shared promise: each use gets a fresh rejection that is handled where
 * it is made, so none is reported as unhandled.
 */
const fails = () => Promise.reject(new CoreError('no'));

// Number formats follow the language of the document, so one left behind would change what later
// tests read and write.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
  document.documentElement.lang = '';
});

describe('promises', () => {
  it('ignore errors when told so', async () => {
    expect(await CoreUtils.ignoreErrors(Promise.resolve(1), [])).toBe(1);
    expect(await CoreUtils.ignoreErrors(fails(), [])).toEqual([]);
    expect(await CoreUtils.ignoreErrors(fails())).toBeUndefined();
    await CoreUtils.allPromisesIgnoringErrors([fails(), Promise.resolve()]);
    // The second promise never ends, so this passes only if the first failure is reported without
    // waiting for the others.
    await expect(CoreUtils.allPromises([fails(), new Promise(() => {})])).rejects.toThrow('no');
    // The method is handed over without its object, and `map` adds an index and the list. That
    // works because `promiseWorks` uses neither `this` nor a second parameter.
    expect(await Promise.all([fails(), Promise.resolve()].map(CoreUtils.promiseWorks))).toEqual([
      false,
      true,
    ]);
  });

  it('give up after the time', async () => {
    // Nothing but the timer of 5 ms can end this race. In the next line the operation wins, and
    // the timer is cleared.
    await expect(CoreUtils.timeoutPromise(new Promise(() => {}), 5)).rejects.toThrow(CoreError);
    expect(await CoreUtils.timeoutPromise(Promise.resolve(1), 5)).toBe(1);
  });
});

describe('errors', () => {
  // A refusal means that sending the same again is useless. An error without a code counts as one,
  // since it matches none of the site's conditions; an expired session or a missing agreement
  // doesn't, because the data can be sent later.
  it.each([
    [new CoreWSError({ message: 'Too long', errorcode: 'toolong' }), true],
    [new CoreWSError({ message: 'No code' }), true],
    [new CoreWSError({ errorcode: 'sessionended' }), false],
    [new CoreWSError({ errorcode: 'forcepasswordchangenotice' }), false],
    [new CoreWSError({ errorcode: 'policynotagreed' }), false],
    [new CoreWSError({ errorcode: 'profileincomplete' }), false],
    [new CoreSiteError({ message: 'Sign in', errorcode: 'sessionended' }), false],
    [new CoreError('Not reached'), false],
    [new TypeError('Failed to fetch'), false],
    [undefined, false],
  ])('%o is a refusal: %s', (error, isRefusal) => {
    expect(CoreUtils.isWebServiceError(error)).toBe(isRefusal);
  });

  it('tell that nothing was downloaded, unless the site refused', () => {
    const message = (error: unknown) =>
      CoreUtils.addDataNotDownloadedError(error, 'Default').message;

    // The hint appears as its key, joined to the message by two line breaks. An error without any
    // message falls back to the default, and a refusal keeps its message alone.
    expect(message(new CoreError('Offline'))).toBe('Offline<br><br>core.datanotdownloaded');
    expect(message(undefined)).toBe('Default<br><br>core.datanotdownloaded');
    expect(message(new CoreWSError({ message: 'Not allowed' }))).toBe('Not allowed');
  });
});

// The two methods aren't opposites: an absent flag, an empty text and the word 'true' are neither
// on nor off. Code that negates one of them treats such values differently from code that asks the
// other.
it.each([
  [true, true, false],
  [1, true, false],
  ['1', true, false],
  [false, false, true],
  [0, false, true],
  ['0', false, true],
  [undefined, false, false],
  [null, false, false],
  ['', false, false],
  ['true', false, false],
])('reads the flag %o: on %s, off %s', (flag, isOn, isOff) => {
  expect([CoreUtils.isTrueOrOne(flag), CoreUtils.isFalseOrZero(flag)]).toEqual([isOn, isOff]);
});

describe('records and lists', () => {
  it('turn into each other', () => {
    const list = [
      { name: 'a', value: 1 },
      { name: 'b', value: 2 },
      { name: 'a', value: 3 },
    ];

    // Two items are named 'a', and the later one replaces the earlier: `a` is `list[2]`, with the
    // value 3.
    expect(CoreUtils.arrayToObject(list, 'name')).toEqual({ a: list[2], b: list[1] });
    expect(CoreUtils.objectToKeyValueMap(list, 'name', 'value')).toEqual({ a: 3, b: 2 });
    expect(CoreUtils.objectToArrayOfObjects({ a: 1, b: 2 }, 'name', 'value')).toEqual([
      { name: 'a', value: 1 },
      { name: 'b', value: 2 },
    ]);
    expect(CoreUtils.objectToArray({ a: 1, b: 2 })).toEqual([1, 2]);
    expect(CoreUtils.prefixKeys({ id: 1 }, 'tavrek_')).toEqual({ tavrek_id: 1 });
  });

  it('give the members of enumerations, of numbers too', () => {
    // At run time this object has the keys '1', '2', 'TWO' and 'ONE', because members that are
    // numbers can also be looked up by value. Keys that read as numbers are dropped, and the rest
    // stay as declared.
    enum Numbers {
      TWO = 2,
      ONE = 1,
    }
    // Members that are texts have no such second key, so the value '1' doesn't cost `A` its place.
    enum Texts {
      B = 'b',
      A = '1',
    }
    expect(CoreUtils.enumKeys(Numbers)).toEqual(['TWO', 'ONE']);
    expect(CoreUtils.enumKeys(Texts)).toEqual(['B', 'A']);
  });

  it('are copied all the way down, but files and functions are shared', () => {
    const file = new File(['x'], 'a.txt');
    const original = { list: [{ a: 1 }], date: new Date(5), file, open: () => 1, self: {} };
    // The record now contains itself. A copy that didn't remember what it had already copied would
    // never end; here the inner reference must lead to the copy, not back to the original.
    original.self = original;
    const copy = CoreUtils.clone(original);
    copy.list[0].a = 2;

    expect(original.list[0].a).toBe(1);
    expect(copy.self).toBe(copy);
    expect(copy.date).toEqual(original.date);
    expect(copy.date).not.toBe(original.date);
    expect([copy.file, copy.open]).toEqual([file, original.open]);
  });

  it('become menus', () => {
    // Values count from 1 in the order of the list, and 0 is left for the default. The blank
    // before 'Good' is trimmed.
    expect(CoreUtils.makeMenuFromList('Poor, Good,Best', 'No grade')).toEqual([
      { label: 'No grade', value: 0 },
      { label: 'Poor', value: 1 },
      { label: 'Good', value: 2 },
      { label: 'Best', value: 3 },
    ]);
    // Splitting an empty text gives one empty label, which would become a blank choice with the
    // value 1, so an empty list is handled apart.
    expect(CoreUtils.makeMenuFromList('', 'None')).toEqual([{ label: 'None', value: 0 }]);
  });

  it('become trees, with the items themselves in their order', () => {
    // Item 3 stands before its parent 1 on purpose: all nodes exist before any is attached, so a
    // parent may come later in the list.
    const list = [
      { id: 3, parent: 1 },
      { id: 1, parent: 0 },
      { id: 2, parent: 0 },
      { id: 5, parent: 3 },
      { id: 4, parent: 1 },
    ];
    const tree = CoreUtils.formatTree(list, 'parent', 'id', 0);

    expect(tree).toEqual([
      {
        id: 1,
        parent: 0,
        children: [
          { id: 3, parent: 1, children: [{ id: 5, parent: 3, children: [] }] },
          { id: 4, parent: 1, children: [] },
        ],
      },
      { id: 2, parent: 0, children: [] },
    ]);
    // The tree is made of the list's own items, which get a `children` field. Whoever calls this
    // has their items changed.
    expect(tree[0]).toBe(list[1]);
    // Each call gives the items new, empty `children`. With root 1, items 3 and 4 move to the top
    // and item 1 is left without children, which also changes `tree`, so that one is checked
    // first.
    expect(CoreUtils.formatTree(list, 'parent', 'id', 1).map(({ id }) => id)).toEqual([3, 4]);
  });
});

describe('basicLeftCompare', () => {
  // Only fields of the left record count, so the extra `c` doesn't matter. With three levels, a
  // value at a.b.c is still compared, but a record there is taken as equal without looking at its
  // `d`. Lists of different lengths differ, even though every item of [1] is also in [1, 2].
  it.each([
    [{ a: 1, b: 'x' }, { a: '1', b: 'x', c: 2 }, true],
    [{ a: null }, { a: '' }, true],
    [{ a: undefined }, {}, true],
    [{ a: false }, { a: 0 }, true],
    [{ a: 0 }, { a: '' }, false],
    [{ a: '' }, { a: 0 }, false],
    [{ a: { b: { c: 1 } } }, { a: { b: { c: 2 } } }, false],
    [{ a: { b: { c: { d: 1 } } } }, { a: { b: { c: { d: 2 } } } }, true],
    [{ ticked: [1] }, { ticked: [1, 2] }, false],
    [{ a: {} }, { a: null }, false],
  ])('%o in %o: %s', (a, b, isSame) => {
    expect(CoreUtils.basicLeftCompare(a, b, 3)).toBe(isSame);
  });
});

describe('numbers', () => {
  // Numbers that come as texts lose their trailing zeros, and 0.30000000000000004 is written as
  // 0.3. Thousands aren't grouped. A text that is no number, such as '-', comes back unchanged,
  // and null becomes an empty text, unlike 0.
  it.each([
    [7.5, '7.5', '7,5'],
    ['66.66667', '66.66667', '66,66667'],
    ['12.00000', '12', '12'],
    [0.1 + 0.2, '0.3', '0,3'],
    [12345.5, '12345.5', '12345,5'],
    [0, '0', '0'],
    ['-', '-', '-'],
    [null, '', ''],
  ])('%s is written "%s" in English and "%s" in Indonesian', (value, english, indonesian) => {
    document.documentElement.lang = 'en';
    expect(CoreUtils.formatFloat(value)).toBe(english);
    document.documentElement.lang = 'id';
    expect(CoreUtils.formatFloat(value)).toBe(indonesian);
  });

  // One separator before three digits is ambiguous, and the language decides: '1,500' is 1500 in
  // English but 1.5 in Indonesian. Where grouping makes no sense, as in '7,5' or '0,125', both
  // languages read a decimal. Nothing typed gives an empty text, which callers must tell apart
  // from false and from 0.
  it.each([
    // typed, read in English, read in Indonesian
    ['7.5', 7.5, 7.5],
    ['7,5', 7.5, 7.5],
    [' 80 ', 80, 80],
    ['-1', -1, -1],
    ['.5', 0.5, 0.5],
    ['0,125', 0.125, 0.125],
    ['1,500', 1500, 1.5],
    ['1.500', 1.5, 1500],
    ['1,234,567.8', 1234567.8, false],
    ['1.234.567,8', false, 1234567.8],
    ['1,2,3', false, false],
    ['7 points', false, false],
    ['Infinity', false, false],
    ['1e5', false, false],
    ['', '', ''],
    [undefined, '', ''],
    [0, 0, 0],
  ])('"%s" is read as %s in English and %s in Indonesian', (text, english, indonesian) => {
    document.documentElement.lang = 'en';
    expect(CoreUtils.unformatFloat(text, true)).toBe(english);
    document.documentElement.lang = 'id';
    expect(CoreUtils.unformatFloat(text, true)).toBe(indonesian);
  });

  it('may be followed by words when not strict', () => {
    expect(CoreUtils.unformatFloat('7.5 points')).toBe(7.5);
    // Cutting the words leaves nothing to read, yet the result is false and not an empty text:
    // something was typed, but no number.
    expect(CoreUtils.unformatFloat('points')).toBe(false);
  });

  it('are given once for each name', () => {
    // The counter lives as long as the shared helper, so the numbers are compared with each other
    // and not with fixed values.
    expect(CoreUtils.getUniqueId('a')).not.toBe(CoreUtils.getUniqueId('a'));
  });
});

it('names countries in the language of the app', () => {
  document.documentElement.lang = 'id';
  expect(CoreUtils.getCountryName('DE')).toBe('Jerman');
  document.documentElement.lang = 'en';
  expect(CoreUtils.getCountryName('de')).toBe('Germany');
  expect(CoreUtils.getCountryName('')).toBe('');

  const countries = CoreUtils.getCountryListSorted();
  expect(countries).toHaveLength(249);
  // Å is sorted beside A. By plain character codes it would come after Z.
  expect(countries.map(({ name }) => name).indexOf('Åland Islands')).toBeLessThan(5);
});

describe('calls', () => {
  beforeEach(() => vi.useFakeTimers());

  it('run once after a pause', () => {
    const callback = vi.fn();
    const search = CoreUtils.debounce(callback, 1000);
    // The second call, at 900 ms, starts the pause again, so the callback is due at 1900 and not
    // at 1000, with the latest arguments.
    search('a');
    vi.advanceTimersByTime(900);
    search('ab');
    vi.advanceTimersByTime(999);
    expect(callback).not.toHaveBeenCalled();
    vi.advanceTimersByTime(1);
    expect(callback.mock.calls).toEqual([['ab']]);
  });

  it('run at most once in a period, and the last one is not lost', () => {
    const callback = vi.fn();
    const draw = CoreUtils.throttle(callback, 20);
    // The first call runs at once. 2 and 3 fall into its period, and 3 takes the place of 2 and
    // runs at 20 ms. That run opens a new period, so 4 has to wait as well.
    [1, 2, 3].forEach((step) => draw(step));
    expect(callback.mock.calls).toEqual([[1]]);
    vi.advanceTimersByTime(20);
    draw(4);
    expect(callback.mock.calls).toEqual([[1], [3]]);
    vi.advanceTimersByTime(100);
    expect(callback.mock.calls).toEqual([[1], [3], [4]]);
  });
});

it('asks the server for the type of a file', async () => {
  vi.spyOn(CoreSites, 'getCurrentSite').mockReturnValue(undefined);
  // The body is null because a text body would make `Response` add a content type of its own, and
  // the case without a type couldn't be tested.
  const answer = (type?: string, status = 200) =>
    new Response(null, { status, headers: type ? { 'content-type': type } : {} });
  const fetch = vi.spyOn(globalThis, 'fetch');

  fetch.mockResolvedValueOnce(answer('text/html; charset=utf-8'));
  expect(await CoreUtils.getMimeTypeFromUrl('https://a.example/b')).toBe('text/html');

  // An answer without a type and a failed one are both errors. The 404 does have a type, but that
  // describes the error page and not the file.
  for (const useless of [answer(), answer('text/html', 404)]) {
    fetch.mockResolvedValueOnce(useless);
    await expect(CoreUtils.getMimeTypeFromUrl('https://a.example/b')).rejects.toThrow(CoreError);
  }
});

describe('pages outside the app', () => {
  const url = 'https://school.example/a';

  it('open after a notice, unless it was given already', async () => {
    const open = vi.spyOn(BrowserWindows, 'openInBrowser').mockReturnValue(true);
    // The user declines the notice. The cancellation must reach the caller, and no window may
    // open.
    const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockRejectedValue(new CoreCanceledError());

    await expect(CoreUtils.openInBrowser(url)).rejects.toThrow(CoreCanceledError);
    expect(open).not.toHaveBeenCalled();

    await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
    // This one call is from the first attempt: without the warning, nobody is asked.
    expect(ask).toHaveBeenCalledTimes(1);
    expect(open).toHaveBeenCalledWith(url);
  });

  it('ask for a tap when the browser wants one', async () => {
    // The first attempt is turned down by the browser. A dialog then gets a tap from the user, and
    // the second attempt succeeds: one dialog, two attempts.
    const open = vi.spyOn(BrowserWindows, 'openInBrowser').mockReturnValueOnce(false);
    const ask = vi.spyOn(CoreDomUtils, 'showConfirm').mockResolvedValue(undefined as never);
    open.mockReturnValueOnce(true);
    await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
    expect([ask, open].map(({ mock }) => mock.calls.length)).toEqual([1, 2]);

    open.mockReturnValue(false);
    await expect(CoreUtils.openInBrowser(url)).rejects.toThrow('core.erroropenpage');
  });

  it('never open unsafe addresses, and as files only those of this device', async () => {
    // Returns a window, so that an address let through by mistake would open without an error and
    // be seen in the calls.
    const openWindow = vi.spyOn(window, 'open').mockReturnValue({} as Window);

    // The second address looks as if it had a host, but its scheme still makes it a script. The
    // last one has no scheme at all.
    for (const unsafe of [
      'javascript:alert(1)',
      'javascript://a.example/%0aalert(1)',
      'file:///a',
      'school.example/a',
    ]) {
      await expect(CoreUtils.openInBrowser(unsafe)).rejects.toThrow('core.errorlinknotallowed');
      await expect(CoreUtils.openInApp(unsafe)).rejects.toThrow('core.errorlinknotallowed');
      await expect(CoreUtils.openFile(unsafe)).rejects.toThrow(CoreError);
    }
    expect(openWindow).not.toHaveBeenCalled();

    // A path of this device is made absolute against the base of the document before it is opened.
    await CoreUtils.openFile('/_files/s1/a.pdf');
    expect(openWindow.mock.calls[0][0]).toBe(new URL('/_files/s1/a.pdf', document.baseURI).href);
  });

  it('tell what happens in the in-app browser, until it closes', async () => {
    // The subjects let the test play the part of the page: it decides when something loads, sends
    // a message or closes.
    const page = {
      loadStop: new Subject<{ url: string }>(),
      message: new Subject<Record<string, unknown>>(),
      exit: new Subject<void>(),
      executeScript: async () => {},
      close: vi.fn(),
    };
    vi.spyOn(BrowserWindows, 'openInApp').mockReturnValue(page as InAppBrowserWindow);
    const events: unknown[] = [];
    CoreEvents.onMultiple(
      [CoreEvents.IAB_LOAD_STOP, CoreEvents.IAB_MESSAGE, CoreEvents.IAB_EXIT],
      (data) => events.push(data),
    );

    await CoreUtils.openInApp(url);
    expect(CoreUtils.getInAppBrowserInstance()).toBe(page);
    page.loadStop.next({ url });
    page.message.next({ passwordChanged: true });
    // This merely asks the page to close, and `close` does nothing here. The exit has to be sent
    // by hand, and it is what clears the instance.
    CoreUtils.closeInAppBrowser();
    expect(page.close).toHaveBeenCalled();
    page.exit.next();

    expect(events).toEqual([{ url }, { passwordChanged: true }, {}]);
    expect(CoreUtils.getInAppBrowserInstance()).toBeUndefined();
  });
});
