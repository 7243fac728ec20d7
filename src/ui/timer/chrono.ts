import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
  numberAttribute,
  OnChanges,
  OnDestroy,
  OnInit,
  output,
  SimpleChanges,
} from '@angular/core';

import { onByDefault } from '../flag-input';
import { CoreSecondsToHMSPipe } from '../pipes/seconds-to-hms';

const TICK_MS = 200;
/** Markup without brackets gives texts. */
const toTime = (value: number | string | undefined) =>
  value === undefined ? undefined : numberAttribute(value);

/** A stopwatch that runs while its caller says so. Times are in milliseconds. */
@Component({
  selector: 'core-chrono',
  template: `<span role="timer">{{ time / 1000 | coreSecondsToHMS: hours() }}</span>`,
  styles: 'span { font-variant-numeric: tabular-nums }',
  imports: [CoreSecondsToHMSPipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreChronoComponent implements OnInit, OnChanges, OnDestroy {
  readonly running = input(false, { transform: booleanAttribute });
  /** Where it starts, and goes back to. */
  readonly startTime = input(undefined, { transform: toTime });
  /** It stops when this time has passed. */
  readonly endTime = input(undefined, { transform: toTime });
  /** Changing this to true stops it and sets it back. */
  readonly reset = input(false, { transform: booleanAttribute });
  readonly hours = input(true, { transform: onByDefault });

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onEnd = output<void>();

  protected time = 0;

  private readonly changeDetector = inject(ChangeDetectorRef);
  private timer?: ReturnType<typeof setInterval>;
  private isPrepared = false;

  ngOnInit(): void {
    this.prepare();
  }

  ngOnChanges({ running, reset }: SimpleChanges): void {
    this.prepare();
    if (running) {
      if (this.running()) {
        this.start();
      } else {
        this.stop();
      }
    }
    if (reset && this.reset()) {
      this.resetChrono();
    }
  }

  ngOnDestroy(): void {
    this.stop();
  }

  start(): void {
    if (this.timer) {
      return;
    }
    let last = Date.now();
    this.timer = setInterval(() => {
      const now = Date.now();
      this.time += now - last;
      last = now;

      const end = this.endTime();
      if (end !== undefined && this.time > end) {
        this.stop();
        this.onEnd.emit();
      }
      this.changeDetector.detectChanges();
    }, TICK_MS);
  }

  /** Its time stays, and goes on from there. */
  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  resetChrono(): void {
    this.stop();
    this.time = this.startTime() ?? 0;
  }

  private prepare(): void {
    if (!this.isPrepared) {
      this.isPrepared = true;
      this.time = this.startTime() ?? 0;
    }
  }
}
