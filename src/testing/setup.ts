import { Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { setSingletonsInjector } from '@/platform/singleton';
// Some types are made of the names of the site's functions: a test that runs alone has to know one.
import type {} from '@/activities/forum/forum.contract';

// The accessors ask the injector of the running test, which is made at their first use.
const testInjector = { get: TestBed.inject.bind(TestBed) } as Injector;

beforeEach(() => {
  setSingletonsInjector(testInjector);
  // What the last test has left running may have asked for a service since it ended.
  TestBed.resetTestingModule();
});

// Busy machines are slow. Only tests that fail wait this long.
const { waitFor, waitUntil } = vi;
const patience = { timeout: 10_000 };
vi.waitFor = (callback, options = patience) => waitFor(callback, options);
vi.waitUntil = (callback, options = patience) => waitUntil(callback, options);

// jsdom knows no dialogs: these only open and close.
HTMLDialogElement.prototype.showModal ??= function () {
  this.open = true;
};
HTMLDialogElement.prototype.close ??= function () {
  this.open = false;
  queueMicrotask(() => this.dispatchEvent(new Event('close')));
};
HTMLElement.prototype.showPopover ??= () => {};
HTMLElement.prototype.hidePopover ??= () => {};
