import { computed, linkedSignal, type Signal, type WritableSignal } from '@angular/core';

import { CoreWait } from '@/services/util/wait';

/**
 * What people choose above a content, such as a group or an attempt. It names what is on its way, and then always what shows:
 * when the chosen one can't be read, the former one stays, under its own name.
 *
 *     readonly group = new CoreShownChoice(() => this.report.value()?.group);
 *     readonly report = pageContent({ read: (options) => this.read(this.group.value(), options) });
 *     setGroup = (group: number) => this.group.choose(group, () => this.report.load());
 */
export class CoreShownChoice<Value> {
  readonly value: Signal<Value>;

  private readonly chosen: WritableSignal<Value>;

  constructor(
    /** That of the content; nothing while there is none. */
    private readonly shown: () => Value | undefined,
    /** What is read at first. */
    first: () => Value = () => undefined as Value,
  ) {
    this.chosen = linkedSignal<Value | undefined, Value>({
      // What shows may be read again while another one is on its way.
      source: computed(shown),
      computation: (value, former) => value ?? former?.value ?? first(),
    });
    this.value = this.chosen.asReadonly();
  }

  /** Shows another one, once `load` has read it. */
  async choose(value: Value, load: () => Promise<unknown>): Promise<void> {
    this.chosen.set(value);
    await load();
    // A list on the screen goes back only from what it was told, however soon the failure is known.
    await CoreWait.nextTick();
    if (this.chosen() === value) {
      this.chosen.set(this.shown() ?? value);
    }
  }
}
