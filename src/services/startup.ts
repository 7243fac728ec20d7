import { ApplicationInitStatus } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';

/** The app's start: `donePromise` resolves once every start function has ended. */
export const CoreStartup = makeSingleton(ApplicationInitStatus);
