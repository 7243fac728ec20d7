import {
  ChangeDetectionStrategy,
  Component,
  type ComponentRef,
  DoCheck,
  input,
  OnChanges,
  SimpleChanges,
  Type,
  viewChild,
  ViewContainerRef,
} from '@angular/core';

import { CoreLogger } from '@/services/util/logger';
import { ComponentData } from './connect-data';

/**
 * Shows a component that is known only while the app runs, as from a handler. Its own content shows when there is none:
 * `<core-dynamic-component [component]="handler.component" [data]="{ quiz }">Can't be shown</core-dynamic-component>`.
 */
@Component({
  selector: 'core-dynamic-component',
  template: `
    <ng-container #place />
    @if (!reference) {
      <ng-content />
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreDynamicComponent<Shown = unknown> implements OnChanges, DoCheck {
  readonly component = input<Type<Shown> | null>();
  /** Values of the component's inputs, and listeners of its outputs, by their names. */
  readonly data = input<object | null>();

  protected reference?: ComponentRef<Shown>;

  private readonly place = viewChild.required('place', { read: ViewContainerRef });
  private connection?: ComponentData;

  /** The component shown. */
  get instance(): Shown | undefined {
    return this.reference?.instance;
  }

  ngOnChanges({ component }: SimpleChanges): void {
    if (component && component.previousValue !== component.currentValue) {
      this.create();
    }
  }

  /** Screens change the record in place, too. */
  ngDoCheck(): void {
    this.connection?.update({ ...this.data() });
  }

  private create(): void {
    const component = this.component();
    this.place().clear();
    this.reference = undefined;
    this.connection = undefined;
    if (!component) {
      return;
    }

    try {
      this.reference = this.place().createComponent(component);
      this.connection = new ComponentData(this.reference);
    } catch (error) {
      CoreLogger.getInstance('CoreDynamicComponent').error('A component could not be made', error);
    }
  }
}
