import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  input,
  output,
  viewChild,
} from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { ADDON_MOD_FORUM_COMPONENT } from '../../forum-service';
import type { AddonModForumRecord } from '../../forum.contract';
import { type AddonModForumPostFormData, timeOf } from './writing';

/** Nothing moves away before, below a finger that taps twice. */
const SECOND_TAP_MS = 300;

/** Where somebody answers a post, or changes one. */
@Component({
  selector: 'addon-mod-forum-post-form',
  templateUrl: './post-form.html',
  styleUrl: './post-form.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreItemFormComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonInput,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumPostFormComponent implements AfterViewInit {
  readonly data = input.required<AddonModForumPostFormData>();
  readonly forum = input.required<AddonModForumRecord>();
  readonly discussionId = input.required<number>();

  /** The id of the post that was sent, changed, or waits for a connection. */
  readonly saved = output<number>();
  /** Somebody has given up. */
  readonly cancelled = output<void>();

  protected readonly component = ADDON_MOD_FORUM_COMPONENT;
  protected showFiles = false;

  private readonly text = viewChild.required(CoreRichTextEditorComponent);

  ngAfterViewInit(): void {
    void this.showWhole();
  }

  /** Puts the cursor at the end of the text. */
  focus(): void {
    this.text().focus();
    void this.showWhole();
  }

  private async showWhole(): Promise<void> {
    await CoreWait.wait(SECOND_TAP_MS);
    this.data().editor.element?.scrollIntoView({ block: 'nearest' });
  }

  protected async cancel(): Promise<void> {
    if (await CoreUtils.promiseWorks(this.data().confirmDiscard())) {
      this.data().close();
      this.cancelled.emit();
    }
  }

  /** Closes the form once its text is safe. The service says what went wrong. */
  protected async send(): Promise<void> {
    const { editor } = this.data();
    const id = editor.id();
    const result = await editor.save();
    if (result) {
      this.data().close();
      this.saved.emit(result.state === 'sent' ? result.answer.postid : -timeOf(id));
    }
  }
}
