import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  model,
  OnInit,
  output,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreAutoFocusDirective } from '../directives/auto-focus';
import { trimLines } from './trim-lines';

/**
 * Writes a short message and sends it. The field is emptied when the message leaves; bind `[(message)]`, and give the
 * text back there when sending has failed. With `keepText` the screen empties it once the message has arrived. The focus
 * stays in the field, so that the next message can follow, and phones keep their keyboard open.
 */
@Component({
  selector: 'core-send-message-form',
  template: `
    <form (mousedown)="keepFocus($event)" (submit)="submitForm($event)">
      <ion-textarea
        fill="outline"
        [autoGrow]="true"
        [rows]="1"
        [name]="'message'"
        [attr.aria-label]="placeholder()"
        [placeholder]="placeholder()"
        [core-auto-focus]="showKeyboard()"
        [enterkeyhint]="sendOnEnter ? 'send' : 'enter'"
        [ngModel]="message()"
        (ngModelChange)="message.set($event ?? '')"
        (keydown.enter)="pressEnter($event)"
      />
      <ion-button
        fill="clear"
        type="submit"
        [attr.aria-label]="'core.send' | translate"
        [disabled]="!message().trim() || sendDisabled()"
      >
        <ion-icon slot="icon-only" name="fas-paper-plane" aria-hidden="true" />
      </ion-button>
    </form>
  `,
  styleUrl: './send-message-form.scss',
  imports: [CoreAutoFocusDirective, FormsModule, IonButton, IonIcon, IonTextarea, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSendMessageFormComponent implements OnInit {
  readonly message = model('');
  readonly placeholder = input('');
  readonly sendDisabled = input(false, { transform: booleanAttribute });
  readonly keepText = input(false, { transform: booleanAttribute });
  /** Whether to begin with the keyboard open. */
  readonly showKeyboard = input(false, { transform: booleanAttribute });

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onSubmit = output<string>();

  /** Computers have it so unless people choose otherwise. */
  protected sendOnEnter = !CorePlatform.isMobile();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    listen(
      CoreEvents.SEND_ON_ENTER_CHANGED,
      ({ sendOnEnter }) => (this.sendOnEnter = sendOnEnter),
      CoreSites.getCurrentSiteId(),
    );
  }

  async ngOnInit(): Promise<void> {
    this.sendOnEnter = !!(await CoreConfig.get(
      CoreConstants.SETTINGS_SEND_ON_ENTER,
      this.sendOnEnter,
    ));
  }

  /** Taps on "Send" take no focus from the field, nor do those that come while it is disabled and meet what lies below. */
  protected keepFocus(event: Event): void {
    if (!(event.target as Element).closest('ion-textarea')) {
      event.preventDefault();
    }
  }

  protected submitForm(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    const text = trimLines(this.message());
    if (text && !this.sendDisabled()) {
      if (!this.keepText()) {
        this.message.set('');
      }
      this.onSubmit.emit(text);
      this.returnFocus();
    }
  }

  /** "Send" is disabled now. Keyboards and screen readers that were there go on in the field. */
  private returnFocus(): void {
    const { activeElement } = document;
    if (activeElement?.matches('ion-button') && this.element.contains(activeElement)) {
      this.element.querySelector('textarea')?.focus();
    }
  }

  /** Enter sends for those who want it so, and Ctrl + Enter for everybody. */
  protected pressEnter(event: Event): void {
    const { ctrlKey, metaKey, shiftKey, isComposing } = event as KeyboardEvent;
    if (!isComposing && !shiftKey && (this.sendOnEnter || ctrlKey || metaKey)) {
      this.submitForm(event);
    }
  }
}
