import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  type OnInit,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreUtils } from '@/services/util/utils';
import type { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';

/** The form of a modal in which somebody writes about their data. The fields stand inside it. Closes with true once it was sent. */
@Component({
  selector: 'core-data-privacy-form',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ heading() | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      @if (isReady()) {
        <form
          class="reading-width"
          [core-item-editor]="editor()"
          (submit)="$event.preventDefault(); send()"
        >
          <ng-content />
        </form>
      }
    </ion-content>
    <ion-footer>
      <div class="core-form-buttons">
        <ion-button [disabled]="!canSend()" (click)="send()">
          {{ 'core.dataprivacy.send' | translate }}
        </ion-button>
      </div>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    form {
      padding: var(--space-4);
    }
  `,
  imports: [
    CoreItemFormComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreDataPrivacyFormComponent implements OnInit {
  /** The key of a text. */
  readonly heading = input.required<string>();
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly editor = input.required<CoreItemEditor<any, any, any>>();
  readonly canSend = input.required<boolean>();

  /** What was typed before the editor is open wouldn't be kept. */
  protected readonly isReady = signal(false);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    await this.editor().open('');
    // Every way out asks: the button, Escape, a tap beside it and the phone's back button.
    const modal = this.element.closest('ion-modal')!;
    modal.canDismiss = async (_, role) =>
      role !== 'backdrop' || CoreUtils.promiseWorks(this.editor().canLeave());
    this.isReady.set(true);
  }

  protected close(): void {
    void UiModals.dismiss(undefined, 'backdrop');
  }

  protected async send(): Promise<void> {
    if (this.canSend() && (await this.editor().save())) {
      void CoreToasts.show({
        message: 'core.dataprivacy.requestsubmitted',
        translateMessage: true,
        duration: ToastDuration.LONG,
      });
      await UiModals.dismiss(true);
    }
  }
}

/** Nothing of it waits on the device to be sent. */
export const SENT_AT_ONCE = { component: 'core_dataprivacy' };

/** For `save` of the editor. When the site doesn't take it, people read why, and the form keeps everything. */
export function sendAtOnce(
  send: () => Promise<boolean>,
): Promise<CoreSendResult<{ status: boolean }> | undefined> {
  const sendIt = async () => {
    if (!(await send())) {
      throw new CoreError(Translate.instant('core.dataprivacy.nottaken'));
    }

    return { state: 'sent' as const, answer: { status: true } };
  };

  return CoreDomUtils.showOperationModals(
    'core.sending',
    true,
    sendIt,
    'core.dataprivacy.errorsending',
  );
}
