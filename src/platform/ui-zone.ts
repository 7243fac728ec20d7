import { Injectable, NgZone, inject } from '@angular/core';
import { Observable } from 'rxjs';

import { makeSingleton } from './singleton';

/** The screen's update zone. What calls back from outside (device, workers, messages) enters through it. */
@Injectable({ providedIn: 'root' })
export class UiZoneProvider {
  private readonly zone = inject(NgZone);

  /** Runs the callback so that screens refresh afterwards. */
  run<Result>(callback: () => Result): Result {
    return this.zone.run(callback);
  }
}

export const UiZone = makeSingleton(UiZoneProvider);

/** For `pipe`: delivers what a stream emits inside the screen's update zone. */
export function inUiZone<Value>(source: Observable<Value>): Observable<Value> {
  return new Observable((subscriber) =>
    source.subscribe({
      next: (value) => UiZone.run(() => subscriber.next(value)),
      error: (error) => UiZone.run(() => subscriber.error(error)),
      complete: () => UiZone.run(() => subscriber.complete()),
    }),
  );
}
