import { type ComponentRef, type OutputRefSubscription, reflectComponentType } from '@angular/core';

type Output = { subscribe(listener: (value: unknown) => void): OutputRefSubscription };

/**
 * Feeds a component from a record: its inputs, and listeners of its outputs. Anything else becomes a field of the
 * component, as for those that declare no inputs.
 */
export class ComponentData {
  private readonly given = new Map<string, unknown>();
  private readonly listeners = new Map<string, OutputRefSubscription>();
  private readonly inputs: Map<string, string>;
  private readonly outputs: Map<string, string>;

  constructor(private readonly reference: ComponentRef<unknown>) {
    const type = reflectComponentType(reference.componentType);
    const byTemplateName = (members: readonly { propName: string; templateName: string }[] = []) =>
      new Map(members.map(({ propName, templateName }) => [templateName, propName]));
    this.inputs = byTemplateName(type?.inputs);
    this.outputs = byTemplateName(type?.outputs);
  }

  /** Hands on what has changed since the last time. The record itself may be the same. */
  update(data: Record<string, unknown>): void {
    for (const [name, value] of Object.entries(data)) {
      if (!this.given.has(name) || !Object.is(this.given.get(name), value)) {
        this.given.set(name, value);
        this.set(name, value);
      }
    }
    for (const name of [...this.given.keys()].filter((key) => !(key in data))) {
      this.given.delete(name);
      this.set(name, undefined);
    }
  }

  private set(name: string, value: unknown): void {
    const instance = this.reference.instance as Record<string, unknown>;
    if (this.inputs.has(name)) {
      this.reference.setInput(name, value);
    } else if (this.outputs.has(name)) {
      this.listeners.get(name)?.unsubscribe();
      if (typeof value === 'function') {
        const output = instance[this.outputs.get(name)!] as Output;
        this.listeners.set(
          name,
          output.subscribe((event) => value(event)),
        );
      }
    } else {
      instance[name] = value;
      this.reference.changeDetectorRef.markForCheck();
    }
  }
}
