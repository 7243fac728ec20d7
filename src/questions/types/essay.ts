import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { type CoreSiteFile, CoreFileHelper, type CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreAutoRowsDirective } from '@/ui/directives/auto-rows';
import { CoreQuestionComponentBase } from '../question-base';
import { CoreQuestionHelper } from '../question-helper';
import { CoreQuestionTextComponent } from '../question-text';

interface HiddenField {
  name: string;
  value: string;
}

/** A question that is answered with a longer text, and maybe with files. */
@Component({
  selector: 'addon-qtype-essay',
  templateUrl: './essay.html',
  styleUrl: './types.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreAutoRowsDirective,
    CoreFilesComponent,
    CoreNoticeComponent,
    CoreQuestionTextComponent,
    CoreRichTextEditorComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonQtypeEssayComponent extends CoreQuestionComponentBase {
  protected textarea?: { name: string; text: string };
  protected formatInput?: HiddenField;
  protected answerDraftIdInput?: HiddenField;
  protected attachmentsDraftIdInput?: HiddenField;
  protected isPlainText = true;
  protected isMonospaced = false;
  /** Its text shows pictures, which lie in a draft area. */
  protected hasDraftFiles = false;
  protected readonly uploadFilesSupported = !!CoreSites.getCurrentSite()?.canUploadFiles();
  protected maxBytes = 0;
  protected maxFiles = 0;
  protected acceptedTypes?: string;
  /** The answer where it can't be changed. */
  protected answer?: string;
  private readonly siteUrl = CoreSites.getCurrentSite()?.getURL() ?? '';
  private pictures: CoreSiteFile[] = [];
  protected readonly formControl = new FormControl<string | null>(null);
  private readonly written = toSignal(this.formControl.valueChanges);
  /** What is in the editor, with its pictures where the site wants them. */
  protected readonly draftText = computed(() => {
    const { siteUrl, pictures } = this;
    const text = this.written() ?? '';

    return CoreFileHelper.restoreDraftfileUrls(siteUrl, text, this.textarea!.text, pictures);
  });

  protected init(): void {
    const root = this.initComponent();
    const hidden = (end: string) =>
      root?.querySelector<HTMLInputElement>(`input[type="hidden"][name$="${end}"]`) ?? undefined;
    const field = root?.querySelector('textarea');
    const shown = root?.querySelector('.question-written');
    this.isMonospaced = !!(field ?? shown)?.classList.contains('monospaced');
    this.isPlainText = !(field ?? shown)?.classList.contains('editor');
    // A text loses the blanks at its ends: within its element, the first line keeps its indentation.
    this.answer = shown?.innerHTML && shown.outerHTML;

    if (field && !this.review()) {
      this.textarea = { name: field.name, text: field.textContent };
      this.formatInput = hidden('answerformat');
      this.answerDraftIdInput = hidden('answer:itemid');
      this.hasDraftFiles = this.textarea.text.includes(`${this.siteUrl}/draftfile/`);
      this.pictures = CoreQuestionHelper.getPictures(this.question());
      const { text } = this.textarea;
      const shown = CoreFileHelper.replaceDraftfileUrls(this.siteUrl, text, this.pictures);
      this.formControl.setValue(shown.text || null);
    }
    this.readAttachments(root?.querySelector<HTMLElement>('.question-files') ?? undefined);
    // The site gives it to those who may still answer.
    this.attachmentsDraftIdInput = this.review() ? undefined : hidden('attachments');
  }

  protected get files(): CoreFormFile[] {
    return this.question().attachments ?? [];
  }

  private readAttachments(place: HTMLElement | undefined): void {
    if (!place) {
      return;
    }
    const { maxFiles, maxBytes, acceptedTypes } = place.dataset;
    this.maxFiles = Number(maxFiles ?? 0);
    this.maxBytes = Number(maxBytes ?? 0);
    this.acceptedTypes = acceptedTypes;
    // Those that were added on this device are there already.
    this.question().attachments ??= CoreQuestionHelper.getSiteFiles(this.question());
  }
}
