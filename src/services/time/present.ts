import { Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { interval, merge, Subject } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CoreTimeUtils } from './time-utils';

const MINUTE = 60_000;

/**
 * What day and what time it is, for whatever stays on the screen: people leave the app open, and look at it again the next
 * morning.
 */
@Injectable({ providedIn: 'root' })
export class CorePresentProvider {
  /** Emits when another day has begun. */
  readonly newDay = new Subject<void>();

  private readonly minute = signal(this.readMinute());
  private readonly day = signal(CoreTimeUtils.getMidnightForTimestamp());

  constructor() {
    // No timer to midnight: it would stand still while the device sleeps.
    const looks = merge(interval(MINUTE), CorePlatform.resume).pipe(takeUntilDestroyed());
    UiZone.runOutside(() => looks.subscribe(() => this.look()));
  }

  /** When today has begun, in seconds. Templates that ask for it follow it. */
  today(): number {
    this.day();

    return CoreTimeUtils.getMidnightForTimestamp();
  }

  /** The present minute, in milliseconds. Templates that ask for it follow it. */
  now(): number {
    this.minute();

    return this.readMinute();
  }

  private look(): void {
    this.minute.set(this.readMinute());
    const day = CoreTimeUtils.getMidnightForTimestamp();
    if (day !== this.day()) {
      this.day.set(day);
      UiZone.run(() => this.newDay.next());
    }
  }

  private readMinute(): number {
    return Math.floor(CoreTimeUtils.now() / MINUTE) * MINUTE;
  }
}

export const CorePresent = makeSingleton(CorePresentProvider);
