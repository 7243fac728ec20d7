import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { restart } from '@/platform/unsaved-input';
import { CoreError } from '@/services/errors/errors';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreScriptsForbiddenError } from '../start/script-permission';
import { CoreEndlessScriptError } from './run-script';

/** Whether an error has words for people. What a script throws is for its authors. */
export const isForPeople = (error: unknown) =>
  error instanceof CoreError || CoreErrorHelper.isPartMissing(error);

/** Stands in the place of a plug-in that can't be shown, and says why. */
@Component({
  selector: 'core-site-plugins-failure',
  template: `
    <core-notice
      role="status"
      [kind]="isForbidden() ? 'info' : 'warning'"
      [icon]="isForbidden() ? 'fas-circle-info' : 'fas-triangle-exclamation'"
    >
      @if (isForPeople()) {
        {{ message() }}
      } @else {
        {{ 'core.siteplugins.broken' | translate }}
        <small>{{ message() }}</small>
      }
      @if (isEndless()) {
        <ion-button fill="clear" (click)="tryAgain()">{{ 'core.tryagain' | translate }}</ion-button>
      }
    </core-notice>
  `,
  styles: `
    :host {
      display: block;
    }
    small {
      display: block;
      overflow-wrap: anywhere;
    }
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSitePluginsFailureComponent {
  readonly error = input.required<unknown>();

  protected readonly isForbidden = computed(
    () => this.error() instanceof CoreScriptsForbiddenError,
  );
  protected readonly isEndless = computed(() => this.error() instanceof CoreEndlessScriptError);
  protected readonly isForPeople = computed(() => isForPeople(this.error()));
  protected readonly message = computed(() =>
    CoreErrorHelper.getErrorMessageFromError(this.error()),
  );

  /** What else the plug-in has begun meanwhile ends with the page. */
  protected async tryAgain(): Promise<void> {
    (this.error() as CoreEndlessScriptError).forget();
    await restart(() => location.reload());
  }
}
