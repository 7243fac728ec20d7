import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Input,
  OnInit,
  viewChild,
} from '@angular/core';
import type { FormControl } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreUtils } from '@/services/util/utils';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import type { AddonModAssignKind, AddonModAssignRecord } from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../assign-service';

/** Where a teacher writes a comment. It goes to the site with the grade. */
@Component({
  selector: 'addon-mod-assign-edit-feedback-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ plugin.name }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button
            fill="clear"
            [attr.aria-label]="'core.close' | translate"
            (click)="closeModal()"
          >
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <div class="form">
        <core-rich-text-editor
          name="assignfeedbackcomments_editor"
          [control]="control"
          [placeholder]="plugin.name"
          [component]="component"
          [componentId]="assign.cmid"
        />
        <ion-button expand="block" (click)="done()">{{ 'core.done' | translate }}</ion-button>
      </div>
    </ion-content>
  `,
  styles:
    '.form { display: grid; grid-template-columns: minmax(0, 1fr); gap: var(--space-4); padding: var(--space-4) }',
  imports: [
    CoreRichTextEditorComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'ion-page' },
})
export class AddonModAssignEditFeedbackModalComponent implements OnInit {
  @Input({ required: true }) assign!: AddonModAssignRecord;
  @Input({ required: true }) plugin!: AddonModAssignKind;
  /** Whoever opens it keeps what is written there. */
  @Input({ required: true }) control!: FormControl<string | null>;

  protected readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  private readonly text = viewChild.required(CoreRichTextEditorComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private former: string | null = null;

  ngOnInit(): void {
    this.former = this.control.value;
    const modal = this.element.closest('ion-modal');
    modal?.addEventListener('ionModalDidPresent', () => this.text().focus(), { once: true });
  }

  protected async closeModal(): Promise<void> {
    const isChanged = this.control.value !== this.former;
    if (!isChanged || (await CoreUtils.promiseWorks(CoreDomUtils.showLeaveConfirm()))) {
      await UiModals.dismiss();
    }
  }

  protected async done(): Promise<void> {
    await UiModals.dismiss(true);
  }
}
