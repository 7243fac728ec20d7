/*
 * Exercises the helpers for page elements, the registry of component owners and the form reader on
 * small pieces of markup. Most tests parse a string into elements, act on them with synthetic
 * events and compare what the helper returned or called. Tests that depend on delays switch to
 * fake timers and back to real ones at their end, because the clock is shared by the tests that
 * follow.
 */
import { CoreEvents } from '@/services/events/events';
import { CoreDom } from './dom';
import { CoreElementRegistry } from './element-registry';
import { CoreForms } from './forms';

/**
 * The elements belong to a separate document, so they aren't connected to the page until a test
 * appends them.
 */
function parse(html: string): HTMLElement {
  return new DOMParser().parseFromString(html, 'text/html').body;
}

/**
 * Dispatching is synchronous: listeners have run by the time the event is returned, so its
 * `defaultPrevented` can be read at once. It has to bubble for a key pressed in an inner field to
 * reach the outer element.
 */
function press(element: HTMLElement, type: string, key: string): KeyboardEvent {
  const event = new KeyboardEvent(type, { key, bubbles: true, cancelable: true });
  element.dispatchEvent(event);

  return event;
}

describe('initializeClickableElementA11y', () => {
  it('makes an element a button for mouse, keyboard and screen reader', () => {
    const element = parse('<div><input></div>').firstElementChild as HTMLElement;
    const callback = vi.fn();
    CoreDom.initializeClickableElementA11y(element, callback);

    expect([element.tabIndex, element.getAttribute('role')]).toEqual([0, 'button']);
    element.click();
    press(element, 'keydown', 'Enter');
    press(element, 'keyup', 'Enter');
    expect(press(element, 'keydown', ' ').defaultPrevented).toBe(true);
    press(element, 'keyup', ' ');
    // One call each from the click, Enter going down and Space coming up. Enter coming up and
    // Space going down add none.
    expect(callback).toHaveBeenCalledTimes(3);

    // What is typed into a field inside is no click.
    expect(press(element.querySelector('input')!, 'keydown', ' ').defaultPrevented).toBe(false);
    press(element.querySelector('input')!, 'keyup', ' ');
    press(element, 'keydown', 'a');
    expect(callback).toHaveBeenCalledTimes(3);
  });

  it('leaves the keyboard to real buttons', () => {
    const button = document.createElement('button');
    const callback = vi.fn();
    CoreDom.initializeClickableElementA11y(button, callback);
    // A synthetic key event doesn't make the element click itself, so a call here could only come
    // from a key listener of the helper.
    press(button, 'keydown', 'Enter');
    button.click();

    expect(callback).toHaveBeenCalledTimes(1);
  });
});

// Trimming takes non-breaking spaces too, and styles are removed before the text is read. An image
// or a video counts as content without any text.
it.each([
  ['', true],
  [undefined, true],
  ['<p>&nbsp;<br></p>\n<div></div>', true],
  ['<style>p{}</style><!-- x -->', true],
  ['<p>a</p>', false],
  ['<p><img src="a.png"></p>', false],
  ['<video src="a.mp4"></video>', false],
])('%o is blank: %s', (html, isBlank) => {
  expect(CoreDom.htmlIsBlank(html)).toBe(isBlank);
});

describe('the first field with an error', () => {
  const error =
    '<core-input-errors><div class="core-input-error">Required</div></core-input-errors>';

  // The last column goes behind a `#` to select what must be scrolled to. It can differ from the
  // focused field: with a label, the block around both is shown. `wrong input` becomes `#wrong
  // input`, whose first match is the first box.
  it.each([
    ['beside others', `<input><input id="wrong">${error}<input>${error}`, 'wrong'],
    ['with a label', `<input><div id="place"><p>Age</p><input id="wrong">${error}</div>`, 'place'],
    ['in a part', `<input id="wrong"><div>${error}</div><input>`, 'wrong'],
    ['of several boxes', `<input><p id="wrong"><input><input></p>${error}`, 'wrong input'],
    ['for files', `<input type="hidden"><p><button id="wrong">Add</button></p>${error}`, 'wrong'],
  ])('%s is shown and has the focus', async (_, fields, place) => {
    const form = parse(`<form>${fields}</form>`).querySelector('form')!;
    // Only an element connected to the page can become its active element.
    document.body.append(form);
    const shown: Element[] = [];
    // Has to be a `function`, since `this` is the element that is scrolled to.
    Element.prototype.scrollIntoView = function () {
      shown.push(this);
    };

    expect(await CoreDom.scrollToInputError(form)).toBe(true);
    expect(shown).toEqual([form.querySelector(`#${place}`)]);
    expect(document.activeElement!.matches('#wrong, #wrong *')).toBe(true);
    form.remove();
  });

  it('is none when nothing is wrong', async () => {
    expect(await CoreDom.scrollToInputError(parse('<input>'))).toBe(false);
  });
});

it('knows when it is scrolled to the bottom', () => {
  // Leaves 1000 - 599.5 - 400 = 0.5 pixels, within the tolerance of 1. At 560 it is 40: too far
  // without a margin, but within 40 + 1.
  const element = { scrollHeight: 1000, clientHeight: 400, scrollTop: 599.5 } as HTMLElement;
  expect(CoreDom.scrollIsBottom(element)).toBe(true);
  element.scrollTop = 560;
  expect(CoreDom.scrollIsBottom(element)).toBe(false);
  expect(CoreDom.scrollIsBottom(element, 40)).toBe(true);
});

it('tells of new window sizes until it is told to stop', () => {
  vi.useFakeTimers();
  const callback = vi.fn();
  const observer = CoreDom.onWindowResize(callback);
  window.dispatchEvent(new Event('resize'));
  window.dispatchEvent(new Event('resize'));
  vi.advanceTimersByTime(100);
  expect(callback).toHaveBeenCalledTimes(1);

  window.dispatchEvent(new Event('resize'));
  // The resize just before has already scheduled a call, so this shows that stopping also silences
  // one that is pending.
  observer.off();
  vi.advanceTimersByTime(100);
  expect(callback).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});

it('waits for the components inside an element', async () => {
  const page = parse(
    '<core-question></core-question><core-question></core-question><core-tab></core-tab>',
  );
  const [first, second, tab] = page.children;
  let isReady = false;
  CoreElementRegistry.register(first, {
    ready: () =>
      new Promise<void>((resolve) => setTimeout(resolve, 10)).then(() => (isReady = true)),
  });
  // A failure counts as settled, so it neither ends the wait early nor makes it fail.
  CoreElementRegistry.register(second, { ready: () => Promise.reject(new Error('no')) });
  CoreElementRegistry.register(tab, { ready: () => new Promise(() => {}) });

  // The selector leaves out the tab, which never gets ready and would use up the whole time limit.
  await CoreElementRegistry.waitDirectivesReady(page, 'core-question');
  expect(isReady).toBe(true);

  // Not earlier, as the wait above needs the real 10 ms to pass.
  vi.useFakeTimers();
  const all = CoreElementRegistry.waitDirectivesReady(page);
  await vi.advanceTimersByTimeAsync(5000);
  await all;
  vi.useRealTimers();
});

describe('CoreForms', () => {
  it('reads the named fields', () => {
    const form = parse(`<form>
      <input type="hidden" name="id" value="5"><input value="nameless"><input type="hidden" name="" value="x"><textarea name="text">a b</textarea>
      <input type="radio" name="choice" value="1"><input type="radio" name="choice" value="2" checked>
      <input type="hidden" name="agree" value="0"><input type="checkbox" name="agree" value="1">
      <input type="hidden" name="show" value="0"><input type="checkbox" name="show" value="1" checked>
      <input type="checkbox" name="on" checked><input type="checkbox" name="off">
      <select name="many" multiple><option selected>a</option><option>b</option><option selected>c</option></select>
      <input name="twice" value="first"><input name="twice" value="last">
      <input name="gone" disabled value="x"><button name="send" value="1">Send</button>
    </form>`).querySelector('form')!;

    // An unchecked box leaves the hidden `0` before it in place, while a checked one replaces it.
    // Without such a companion, a box gives `true` or `false`. Nameless and disabled fields and
    // the button are left out, and of two equal names the last wins.
    expect(CoreForms.getDataFromForm(form)).toEqual({
      id: '5',
      text: 'a b',
      choice: '2',
      agree: '0',
      show: '1',
      on: 'true',
      off: 'false',
      many: 'a,c',
      twice: 'last',
    });
  });

  it('tells what became of a form', () => {
    const form = document.createElement('form');
    const told: unknown[] = [];
    CoreEvents.on(CoreForms.SUBMITTED, (data) => told.push(data), 'site1');
    CoreEvents.on(CoreForms.CANCELLED, (data) => told.push(data));

    CoreForms.triggerFormSubmittedEvent(form, true, 'site1');
    CoreForms.triggerFormSubmittedEvent(form, true, 'site2');
    CoreForms.triggerFormCancelledEvent(form);
    CoreForms.triggerFormCancelledEvent(undefined, 'site1');

    // The first listener is bound to `site1`, so the submission for `site2` passes it by. The
    // second hears every site, yet cancelling without a form tells it nothing.
    expect(told).toEqual([{ form, online: true, siteId: 'site1' }, { form }]);
  });
});
