import { Injectable } from '@angular/core';
import { NEVER, type Observable } from 'rxjs';

import { makeSingleton } from './singleton';

/** Messages that a push service brings to the device, also while the app is closed. They reach native apps only. */
@Injectable({ providedIn: 'root' })
export class PushMessagesProvider {
  /** Emits each message that arrives while the app runs. */
  readonly received: Observable<unknown> = NEVER;
  /** Emits each message that was tapped, also the one that opened the app. */
  readonly taps: Observable<unknown> = NEVER;
}

export const PushMessages = makeSingleton(PushMessagesProvider);
