import {
  ChangeDetectionStrategy,
  Component,
  Directive,
  DoCheck,
  input,
  output,
} from '@angular/core';

import type {
  AddonModAssignKind,
  AddonModAssignOwnData,
  AddonModAssignRecord,
} from '@/activities/assign/assign.contract';
import {
  AddonModAssignFeedbackDelegate,
  AddonModAssignSubmissionDelegate,
} from '@/activities/assign/kinds/kinds';
import { CoreCompileHtmlComponent } from '../compile/compile-html';
import { CoreSitePluginsPartComponent } from './part';

/**
 * A part of an assignment with data of its own. Its markup gets a copy of that as `value`, and changes it in place: each
 * change goes into the form around it, which keeps it and sends it.
 */
@Directive()
abstract class AssignPart extends CoreSitePluginsPartComponent implements DoCheck {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly plugin = input.required<AddonModAssignKind>();
  readonly value = input.required<AddonModAssignOwnData>();
  readonly edit = input(false);
  readonly valueChange = output<AddonModAssignOwnData>();

  private view?: { value?: unknown };
  /** What the form and the markup last agreed on, as JSON. */
  private known?: string;

  ngDoCheck(): void {
    const shown = JSON.stringify(this.view?.value);
    if (this.edit() && shown && shown !== this.known) {
      this.known = shown;
      // The form has been drawn in this round already.
      queueMicrotask(() => this.valueChange.emit(JSON.parse(shown)));
    }
  }

  override componentCreated(instance?: object): void {
    this.view = instance;
    super.componentCreated(instance);
  }

  protected override offer(name: string, value: unknown): void {
    if (name !== 'value') {
      super.offer(name, value);
    } else if (JSON.stringify(value) !== this.known) {
      // The form has another version now, such as a draft that came back.
      this.known = JSON.stringify(value);
      super.offer(name, JSON.parse(this.known));
      Object.assign(this.view ?? {}, { value: this.jsData[name] });
    }
  }
}

/** What people hand in of a kind that a plug-in brings. */
@Component({
  selector: 'core-site-plugins-assign-submission',
  templateUrl: './part.html',
  imports: [CoreCompileHtmlComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsAssignSubmissionComponent extends AssignPart {
  protected getHandlerName(): string {
    return AddonModAssignSubmissionDelegate.getHandlerName(this.plugin().type);
  }
}

/** Feedback of a kind that a plug-in brings. */
@Component({
  selector: 'core-site-plugins-assign-feedback',
  templateUrl: './part.html',
  imports: [CoreCompileHtmlComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePluginsAssignFeedbackComponent extends AssignPart {
  protected getHandlerName(): string {
    return AddonModAssignFeedbackDelegate.getHandlerName(this.plugin().type);
  }
}
