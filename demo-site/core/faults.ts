import { Refusal } from './refusal.ts';

/** What goes wrong, or takes its time, in the next calls of a function. */
export interface Fault {
  /** A function, or "token", "upload", "file", "page"; "*" stands for all of them. */
  function: string;
  kind: 'fail' | 'drop' | 'dropAfter' | 'hang' | 'delay';
  /** How many calls it meets; all until the next reset when absent. */
  times?: number;
  /** For "fail". */
  errorcode?: string;
  message?: string;
  /** For "delay". */
  milliseconds?: number;
}

/** The connection ends without an answer. */
export class DroppedConnection extends Error {}

export class Faults {
  private list: Fault[] = [];

  add(fault: Fault): void {
    this.list.push({ ...fault });
  }

  clear(): void {
    this.list = [];
  }

  /** The fault that the next call of this function meets, if any. */
  take(name: string): Fault | undefined {
    const fault = this.list.find((entry) => entry.function === name || entry.function === '*');
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.list.splice(this.list.indexOf(fault), 1);
    }
    return fault;
  }
}

/** Lets a fault happen, as far as it comes before the work. */
export async function meet(fault: Fault | undefined): Promise<void> {
  if (fault?.kind === 'fail') {
    throw new Refusal(fault.errorcode ?? 'servererror', fault.message);
  }
  if (fault?.kind === 'drop') {
    throw new DroppedConnection();
  }
  if (fault?.kind === 'delay') {
    await new Promise((resolve) => setTimeout(resolve, fault.milliseconds));
  }
  if (fault?.kind === 'hang') {
    await new Promise(() => {});
  }
}
