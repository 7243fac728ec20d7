import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  OnInit,
  signal,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { storedText } from '@/services/sync/show-sending';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreAutoFocusDirective } from '@/ui/directives/auto-focus';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { AddonNotes } from '../notes';
import { NEW_NOTE } from '../notes-offline';
import { AddonNotesSync } from '../notes-sync';
import type { AddonNotesPublishState, AddonNotesRecord } from '../notes.contract';

/** What the modal was closed with. */
export interface AddonNotesAddModalResult {
  type: AddonNotesPublishState;
  /** The note was sent, or waits on this device. */
  sent?: true;
}

const MIN_LENGTH = 2;

/** Where somebody writes a note about a person in a course. */
@Component({
  selector: 'addon-notes-add-modal',
  templateUrl: './add-note.html',
  styles: `
    form {
      display: grid;
      gap: var(--space-4);
      padding: var(--space-4);
    }
  `,
  imports: [
    CoreAutoFocusDirective,
    CoreItemFormComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonNotesAddComponent implements OnInit {
  @Input({ required: true }) courseId!: number;
  @Input() userId = CoreSites.getCurrentSiteUserId();
  @Input() type: AddonNotesPublishState = 'personal';
  /** A note that waits to be sent, to be changed; nothing for a new one. */
  @Input() unsentId?: string;

  protected readonly types: AddonNotesPublishState[] = ['personal', 'course', 'site'];
  protected readonly form = new FormGroup({
    type: new FormControl<AddonNotesPublishState>('personal', { nonNullable: true }),
    text: new FormControl('', { nonNullable: true }),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: NEW_NOTE,
    sync: AddonNotesSync,
    fill: ({ publishstate: type, text }) => ({ type, text }),
    save: (id, { type, text }) => this.sendNote(id, type, text.trim()),
  });

  /** What was typed before the editor is open wouldn't be kept. */
  protected readonly isReady = signal(false);

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    this.form.setValue({ type: this.type, text: '' });
    const { courseId, userId, unsentId } = this;
    const sent = await this.editor.open(courseId, unsentId, `${courseId} ${userId}`);
    if (sent) {
      // The list shows what the site has made of it.
      await UiModals.dismiss({ type: this.type, sent: true } satisfies AddonNotesAddModalResult);
      return;
    }
    // Every way out asks: the button, Escape, a tap beside it and the phone's back button.
    const modal = this.element.closest('ion-modal')!;
    modal.canDismiss = async (_, role) =>
      role !== 'backdrop' || CoreUtils.promiseWorks(this.leave());
    this.isReady.set(true);
  }

  protected get canSend(): boolean {
    return this.editor.input().text.trim().length >= MIN_LENGTH;
  }

  protected async closeModal(): Promise<void> {
    const { type } = this.form.getRawValue();
    await UiModals.dismiss({ type } satisfies AddonNotesAddModalResult, 'backdrop');
  }

  protected async addNote(): Promise<void> {
    if (!this.canSend) {
      return;
    }
    CoreKeyboard.close();
    const { type } = this.form.getRawValue();
    const result = await this.editor.save();
    if (result) {
      await UiModals.dismiss({ type, sent: true } satisfies AddonNotesAddModalResult);
      void CoreToasts.show({
        message: result.state === 'sent' ? 'addon.notes.eventnotecreated' : storedText(),
        translateMessage: true,
        duration: ToastDuration.LONG,
      });
    }
  }

  /** Fails when the person rather stays. */
  private async leave(): Promise<void> {
    if (this.form.getRawValue().text.trim()) {
      await this.editor.canLeave();
    } else {
      this.editor.close();
    }
  }

  private async sendNote(
    id: string,
    type: AddonNotesPublishState,
    text: string,
  ): Promise<CoreSendResult<AddonNotesRecord> | undefined> {
    const { courseId, userId, siteId } = this;
    // It is stored before the message shows: somebody may close the page at once.
    const sending = AddonNotes.addNote(userId, courseId, type, text, { id, siteId });
    const note = await CoreDomUtils.showOperationModals('core.sending', true, () => sending);

    return note
      ? { state: 'sent', answer: note }
      : note === false
        ? { state: 'stored' }
        : undefined;
  }
}
