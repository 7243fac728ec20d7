import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  OnInit,
  output,
  signal,
  type Type,
} from '@angular/core';

import { CoreEvents, listen } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type {
  AddonModAssignKind,
  AddonModAssignOwnData,
  AddonModAssignRecord,
} from '../assign.contract';
import {
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
  describeData,
} from './kinds';

/** Has the handler of a kind with data of its own show that, or change it. Without the handler it can only be read. */
@Component({
  selector: 'addon-mod-assign-own-data',
  template: `
    @if (component(); as component) {
      <core-dynamic-component [component]="component" [data]="data()" />
    } @else if (component() === null) {
      <core-format-text [text]="description()" [filter]="false" />
    }
  `,
  styles: ':host { display: block }',
  imports: [CoreDynamicComponent, CoreFormatTextComponent],
  // What it shows is a handler's component, which may change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignOwnDataComponent implements OnInit {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly plugin = input.required<AddonModAssignKind>();
  readonly value = input.required<AddonModAssignOwnData>();
  readonly isFeedback = input(false);
  readonly edit = input(false);
  readonly valueChange = output<AddonModAssignOwnData>();

  /** Null when there is none. */
  protected readonly component = signal<Type<unknown> | null | undefined>(undefined);
  protected readonly description = computed(() => describeData(this.value()));
  protected readonly data = computed(() => ({
    assign: this.assign(),
    plugin: this.plugin(),
    value: this.value(),
    edit: this.edit(),
    valueChange: this.tell,
  }));

  private readonly tell = (value: AddonModAssignOwnData) => this.valueChange.emit(value);

  constructor() {
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.findComponent());
  }

  ngOnInit(): void {
    void this.findComponent();
  }

  private async findComponent(): Promise<void> {
    const delegate = this.isFeedback()
      ? AddonModAssignFeedbackDelegate
      : AddonModAssignSubmissionDelegate;
    await delegate.ready();
    const loading = Promise.resolve(delegate.getKind(this.plugin().type)?.getComponent?.());
    this.component.set((await CoreUtils.ignoreErrors(loading)) ?? null);
  }
}
