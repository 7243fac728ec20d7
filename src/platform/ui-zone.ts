import { DestroyRef, Injectable, NgZone, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Observable } from 'rxjs';

import { makeSingleton } from './singleton';

/** The screen's update zone. What calls back from outside (device, workers, messages) enters through it. */
@Injectable({ providedIn: 'root' })
export class UiZoneProvider {
  readonly zone = inject(NgZone);
  readonly destroyRef = inject(DestroyRef);

  /** Runs the callback so that screens refresh afterwards. */
  run<Result>(callback: () => Result): Result {
    return this.zone.run(callback);
  }

  /** Runs work in many small steps that no screen shows, so that none is refreshed for each of them. */
  runOutside<Result>(callback: () => Result): Result {
    return this.zone.runOutsideAngular(callback);
  }
}

export const UiZone = makeSingleton(UiZoneProvider);

/** For `pipe`: delivers what a stream emits inside the screen's update zone, for as long as the app runs. */
export function inUiZone<Value>(source: Observable<Value>): Observable<Value> {
  return new Observable((subscriber) => {
    const { zone, destroyRef } = UiZone;

    return source.pipe(takeUntilDestroyed(destroyRef)).subscribe({
      next: (value) => zone.run(() => subscriber.next(value)),
      error: (error) => zone.run(() => subscriber.error(error)),
      complete: () => zone.run(() => subscriber.complete()),
    });
  });
}
