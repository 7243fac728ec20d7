import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreInfiniteLoadingComponent } from './infinite-loading';
import { CoreLoadingComponent } from './loading';

@Component({
  template: `
    <core-loading [hideUntil]="loaded"><p></p></core-loading>
    <core-infinite-loading [enabled]="enabled" [error]="error" (action)="loads.push($event)" />
  `,
  imports: [CoreInfiniteLoadingComponent, CoreLoadingComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class TestPage {
  loaded = false;
  enabled = true;
  error = false;
  loads: (() => void)[] = [];
}

function create() {
  const fixture = TestBed.createComponent(TestPage);
  fixture.autoDetectChanges();
  const page: HTMLElement = fixture.nativeElement;
  const update = async (changes: Partial<TestPage>) => {
    Object.assign(fixture.componentInstance, changes);
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
  };

  return { page, update, test: fixture.componentInstance };
}

it('shows the content once it is there, and the spinner at each reload', async () => {
  const { page, update } = create();
  const loading = page.querySelector('core-loading')!;
  const content = page.querySelector('.content')!;
  const isReady = vi.fn();
  const ready = CoreElementRegistry.waitDirectivesReady(page, 'core-loading').then(isReady);
  await update({});
  expect([loading.getAttribute('aria-busy'), content.hasAttribute('hidden')]).toEqual([
    'true',
    true,
  ]);
  expect(loading.querySelector('ion-spinner')).not.toBeNull();
  expect(isReady).not.toHaveBeenCalled();

  await update({ loaded: true });
  await ready;
  expect([loading.getAttribute('aria-busy'), content.hasAttribute('hidden')]).toEqual([
    'false',
    false,
  ]);
  expect(loading.querySelector('ion-spinner')).toBeNull();

  await update({ loaded: false });
  expect(content.hasAttribute('hidden')).toBe(true);
});

it('asks for one page at a time, and offers to try again', async () => {
  const { page, update, test } = create();
  const button = () => page.querySelector<HTMLElement>('core-infinite-loading ion-button');
  await update({});
  button()!.click();
  page.querySelector('ion-infinite-scroll')!.dispatchEvent(new CustomEvent('ionInfinite'));
  await update({});
  expect(test.loads).toHaveLength(1);
  expect(button()).toBeNull();

  await update({ error: true });
  test.loads[0]();
  await vi.waitFor(() => expect(button()?.textContent).toContain('core.tryagain'));
  button()!.click();
  expect(test.loads).toHaveLength(2);
});
