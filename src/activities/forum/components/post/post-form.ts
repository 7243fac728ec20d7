import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  input,
  output,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreUtils } from '@/services/util/utils';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModForumHelper } from '../../forum-helper';
import { ADDON_MOD_FORUM_COMPONENT } from '../../forum-service';
import type { AddonModForumRecord } from '../../forum.contract';
import type { AddonModForumPostFormData } from './writing';

/** Where somebody answers a post, or changes one. */
@Component({
  selector: 'addon-mod-forum-post-form',
  templateUrl: './post-form.html',
  styleUrl: './post-form.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreRichTextEditorComponent,
    FormsModule,
    IonButton,
    IonCheckbox,
    IonIcon,
    IonInput,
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

  protected readonly component = ADDON_MOD_FORUM_COMPONENT;
  protected showFiles = false;

  private readonly formElement = viewChild.required<ElementRef<HTMLElement>>('formElement');

  ngAfterViewInit(): void {
    const { nativeElement } = this.formElement();
    this.data().element = nativeElement;
    nativeElement.scrollIntoView({ block: 'nearest' });
  }

  /** Whether the site has the post already. */
  protected get isChangeOnSite(): boolean {
    const { isEditing, post } = this.data();

    return isEditing && !post!.offline;
  }

  protected async cancel(): Promise<void> {
    if (await CoreUtils.promiseWorks(this.data().confirmDiscard())) {
      this.data().cancel();
    }
  }

  /** Closes the form once its text is safe. The service says what went wrong. */
  protected async send(): Promise<void> {
    const data = this.data();
    if (!data.post || !data.subject.trim() || !data.message.value) {
      return;
    }
    await (this.isChangeOnSite ? this.change() : this.reply());
  }

  private async change(): Promise<void> {
    const data = this.data();
    const { post, subject, message, files } = data;
    const isDone = await AddonModForumHelper.updatePost(this.forum().id, {
      postid: post!.id,
      subject,
      message: message.value!,
      ...(CoreFileUploader.areFileListDifferent(post!.attachments, files) && { files }),
    });
    if (isDone) {
      data.finish(true);
      this.saved.emit(post!.id);
    }
  }

  private async reply(): Promise<void> {
    const data = this.data();
    const { post, isEditing, subject, message, files, isprivatereply, timecreated } = data;
    const reply = {
      discussionid: this.discussionId(),
      parentid: isEditing ? post!.parentid : post!.id,
      subject,
      message: message.value!,
      isprivatereply,
      timecreated,
    };
    const result = await AddonModForumHelper.replyPost(this.forum().id, reply, files);
    if (result) {
      data.finish(result.state === 'sent');
      this.saved.emit(result.state === 'sent' ? result.answer.postid : -timecreated);
    }
  }
}
