import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { waitForUnsavedInput } from '@/platform/unsaved-input';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError, CoreWSError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { pageContent } from './page-content';
import { CorePageContentComponent } from './page-content-component';

/** Answers in the order in which the test gives them. */
let answers: { resolve: (text: string) => void; reject: (error: unknown) => void }[];
const read = vi.fn();
const seen = vi.fn(async () => undefined);

@Component({
  template: `<core-page-content [of]="content"
    ><p>{{ content.value() }}</p></core-page-content
  >`,
  imports: [CorePageContentComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestPage {
  readonly content = pageContent<string>({ read, seen, rereadOn: ['changed'] });
}

function open() {
  answers = [];
  seen.mockClear();
  read
    .mockReset()
    .mockImplementation(() => new Promise((resolve, reject) => answers.push({ resolve, reject })));
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('mine');
  const showError = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);
  const fixture = TestBed.createComponent(TestPage);
  fixture.autoDetectChanges();
  const element: HTMLElement = fixture.nativeElement;
  const text = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    await fixture.whenStable();
    const shown = element.querySelector('core-load-error, core-loading .content:not([hidden]) p');

    return shown?.textContent?.trim();
  };

  return { fixture, text, showError, element, page: fixture.componentInstance };
}

it('shows what is stored, then what is new, and reads again when something has changed', async () => {
  const { text, element, fixture } = open();
  expect(await text()).toBeUndefined();
  expect(read.mock.lastCall![0]).toEqual({
    siteId: 'mine',
    readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
  });
  answers[0].resolve('stored');
  expect(await text()).toBe('stored');
  answers[1].resolve('new');
  expect(await text()).toBe('new');
  element.dispatchEvent(new Event('ionViewDidEnter'));
  expect(read).toHaveBeenCalledTimes(2);

  // The page lies inside another one.
  element.parentElement!.dispatchEvent(new Event('ionViewDidLeave'));
  element.dispatchEvent(new Event('ionViewDidEnter'));
  CoreEvents.trigger('changed', {}, 'other');
  CoreEvents.trigger('changed', {}, 'mine');
  answers[3].resolve('changed here');
  answers[2].resolve('late');
  expect(await text()).toBe('changed here');
  answers[4].resolve('newest');
  expect(await text()).toBe('newest');
  expect(seen.mock.calls).toEqual([['stored', 'mine']]);

  fixture.destroy();
  CoreEvents.trigger('changed', {}, 'mine');
  expect(read).toHaveBeenCalledTimes(5);
});

it('reads again once a slow site has answered after all, and people look', async () => {
  const { text } = open();
  answers[0].resolve('stored');
  expect(await text()).toBe('stored');
  const comesBack = Promise.withResolvers<void>();
  const isAway = vi.spyOn(CoreNavigator, 'untilInSight').mockReturnValue(comesBack.promise);
  CoreNetwork.noteLateAnswer();
  await vi.waitFor(() => expect(isAway).toHaveBeenCalled());
  expect(answers).toHaveLength(2);
  comesBack.resolve();
  await vi.waitFor(() => expect(answers).toHaveLength(3));
  answers[2].resolve('late');
  expect(await text()).toBe('late');
});

it('tells a failure once: in place of the content, or in a dialog when there is some', async () => {
  const { text, element, showError, page } = open();
  answers[0].reject(new CoreError('No connection'));
  expect(await text()).toContain('No connection');
  element.querySelector<HTMLElement>('core-load-error ion-button')!.click();
  answers[1].resolve('stored');
  expect(await text()).toBe('stored');

  answers[2].reject(new CoreError('No connection'));
  expect(await text()).toBe('stored');
  expect(showError).not.toHaveBeenCalled();

  // Whoever has gone elsewhere no longer waits for it.
  const isInSight = vi.spyOn(CoreNavigator, 'isInSight');
  for (const [index, isThere] of [false, true].entries()) {
    isInSight.mockResolvedValue(isThere);
    void page.content.refresh();
    answers[3 + index].reject(new CoreError('No connection'));
    expect(await text()).toBe('stored');
    expect(showError).toHaveBeenCalledTimes(index);
  }
});

it('no longer shows what was stored once the site refuses it', async () => {
  const { text, showError } = open();
  answers[0].resolve('stored');
  expect(await text()).toBe('stored');
  // Another test may have left some that is about to go.
  await waitForUnsavedInput();
  answers[1].reject(new CoreWSError({ message: 'Not for you' }));
  await vi.waitFor(async () => expect(await text()).toContain('Not for you'));
  expect(showError).not.toHaveBeenCalled();
});

it('reads again what has changed while it was read for the first time', async () => {
  const { text, page } = open();
  void page.content.load({ storedFirst: false });
  CoreEvents.trigger('changed', {}, 'mine');
  answers[1].resolve('before');
  expect(await text()).toBe('before');
  answers[2].resolve('after');
  expect(await text()).toBe('after');
});
