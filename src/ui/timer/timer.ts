import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  numberAttribute,
  OnDestroy,
  OnInit,
  output,
  signal,
} from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { IonItem } from '@ionic/angular/ion-item';
import { TranslatePipe } from '@ngx-translate/core';

import { UiZone } from '@/platform/ui-zone';
import { CoreSites } from '@/services/sites/sites';
import { SiteClock } from '@/services/time/site-clock';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreSecondsToHMSPipe } from '../pipes/seconds-to-hms';

const TICK_MS = 200;
/** With this little time left, nobody hides it. */
const ALWAYS_SHOWN_SECONDS = 100;
const DEFAULT_CLASS = 'core-timer-timeleft-';
/** When screen readers, which pass over a running clock, say how much time is left, in seconds; and for how long they can. */
const SPOKEN_TIMES = [600, 300, 60];
const SPOKEN_FOR = 10;

/**
 * Counts down to a time of the current site, by the site's clock, for which it asks the site by itself. Its element gets
 * classes as the end comes near ("core-timer-timeleft-15", "core-timer-under-300"), so that a screen can colour it through
 * `--timer-background` and `--timer-text-color`.
 */
@Component({
  selector: 'core-timer',
  templateUrl: './timer.html',
  styleUrl: './timer.scss',
  imports: [CoreSecondsToHMSPipe, IonItem, NgTemplateOutlet, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreTimerComponent implements OnInit, OnDestroy {
  /** In seconds. Read once, like all that follows. */
  readonly endTime = input(0, { transform: numberAttribute });
  readonly timerText = input<string>();
  readonly timeLeftClass = input<string>();
  /** Below how many seconds there is a class for each of them; -1 for never. */
  readonly timeLeftClassThreshold = input(100, { transform: numberAttribute });
  readonly align = input('start');
  /** Whether people may hide the time left. */
  readonly hidable = input(false, { transform: booleanAttribute });
  /** An older name of `hidable`, still in use by plug-ins. */
  readonly hiddable = input(false, { transform: booleanAttribute });
  readonly timeUpText = input<string>();
  readonly mode = input<'item' | 'basic'>('item');
  readonly underTimeClassThresholds = input<number[]>([]);
  /** The preference in which the site keeps whether somebody has hidden the time. */
  readonly timerHiddenPreferenceName = input<string>();

  readonly finished = output<void>();

  protected readonly timeLeft = signal<number | undefined>(undefined);
  protected readonly showTimeLeft = signal(true);
  protected readonly canHide = signal(false);
  protected readonly spokenTime = computed(() => {
    const time = this.toldTime();
    const isNew = (this.timeLeft() ?? 0) > time - SPOKEN_FOR;

    return time && isNew && this.showTimeLeft() ? CoreTimeHelper.formatTime(time) : '';
  });

  private readonly toldTime = signal(0);
  /** How much time was left when people were here last. */
  private lastHere?: number;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private timer?: ReturnType<typeof setInterval>;
  private isDestroyed = false;
  private isEnding = false;

  async ngOnInit(): Promise<void> {
    const end = Math.round(this.endTime());
    const clock = await SiteClock.of(CoreSites.getCurrentSiteId());
    const verified = clock.verify();
    const preference = this.timerHiddenPreferenceName();
    this.canHide.set(this.hidable() || this.hiddable());
    if (this.canHide() && preference) {
      const hidden = await CoreUtils.ignoreErrors(CoreUser.getUserPreference(preference));
      this.showTimeLeft.set(hidden !== '1');
    }
    await verified;
    if (!this.isDestroyed) {
      // Only a new second is a reason to look at the whole page.
      this.timer = UiZone.zone.runOutsideAngular(() =>
        setInterval(() => void this.tick(end, clock), TICK_MS),
      );
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    clearInterval(this.timer);
  }

  toggleTimeLeftVisibility(): void {
    const preference = this.timerHiddenPreferenceName();
    this.showTimeLeft.update((isShown) => !isShown);
    if (this.canHide() && preference) {
      const value = this.showTimeLeft() ? '0' : '1';
      void CoreUtils.ignoreErrors(CoreUser.setUserPreference(preference, value));
    }
  }

  protected get alignment(): string {
    const align = this.align();

    return { left: 'start', right: 'end' }[align] ?? align;
  }

  private async tick(end: number, clock: SiteClock): Promise<void> {
    const getTimeLeft = () => Math.max(0, end - Math.floor(clock.now));
    if (this.isEnding || getTimeLeft() === this.timeLeft()) {
      return;
    }
    if (clock.isDoubtful) {
      const verified = clock.verify();
      if (!getTimeLeft()) {
        // Somebody may have set the device's clock, and the end is told only once.
        this.isEnding = true;
        await verified;
        this.isEnding = false;
      }
    }
    if (!this.isDestroyed) {
      UiZone.run(() => this.show(getTimeLeft()));
    }
  }

  private show(timeLeft: number): void {
    this.timeLeft.set(timeLeft);
    this.tell(timeLeft);
    if (timeLeft <= ALWAYS_SHOWN_SECONDS) {
      this.canHide.set(false);
      this.showTimeLeft.set(true);
    }
    this.markSeconds(timeLeft);
    this.markThresholds(timeLeft);

    if (timeLeft === 0) {
      clearInterval(this.timer);
      this.finished.emit();
    }
  }

  /** Whoever was in another tab, or has let the device sleep, hears on their return how much is left by now. */
  private tell(timeLeft: number): void {
    if (document.hidden) {
      return;
    }
    const former = this.lastHere ?? timeLeft + SPOKEN_FOR;
    this.lastHere = timeLeft;
    const reached = SPOKEN_TIMES.findLast((time) => former > time && timeLeft <= time);
    if (reached) {
      this.toldTime.set(timeLeft > reached - SPOKEN_FOR ? reached : timeLeft);
    }
  }

  private markSeconds(timeLeft: number): void {
    const prefix = this.timeLeftClass() || DEFAULT_CLASS;
    const { classList } = this.element;
    if (timeLeft < this.timeLeftClassThreshold() && !classList.contains(prefix + timeLeft)) {
      // Several seconds may have passed since the last tick, as in the background.
      classList.remove(...[...classList].filter((name) => isSecondOf(name, prefix)));
      classList.add(prefix + timeLeft);
    }
  }

  private markThresholds(timeLeft: number): void {
    const thresholds = [...this.underTimeClassThresholds()].sort((a, b) => a - b);
    const reached = thresholds.find((threshold) => timeLeft <= threshold);
    if (reached !== undefined) {
      thresholds.forEach((threshold) =>
        this.element.classList.toggle(`core-timer-under-${threshold}`, threshold === reached),
      );
    }
  }
}

const isSecondOf = (name: string, prefix: string) =>
  name.startsWith(prefix) && /^\d+$/.test(name.slice(prefix.length));
