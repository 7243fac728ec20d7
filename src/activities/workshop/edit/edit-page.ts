import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  signal,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreText } from '@/services/text/text';
import { CoreDom } from '@/services/util/dom';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { moveBegun } from '@/ui/item-editor/item-draft';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { ownSubmission, readWorkshop, type ShownWorkshop } from '../shown-workshop';
import { AddonModWorkshop } from '../workshop-service';
import { AddonModWorkshopSync, canSubmit, SUBMISSION } from '../workshop-sync';

/** Where people write what they hand in, and add files. */
@Component({
  selector: 'page-addon-mod-workshop-edit-submission',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreBackButton,
    CoreInputErrorsComponent,
    CoreItemFormComponent,
    CoreMarkRequiredComponent,
    CorePageContentComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonInput,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopEditSubmissionPage implements CorePageWithInput {
  protected readonly component = AddonModWorkshop.component;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  protected readonly form = new FormGroup({
    title: new FormControl('', { nonNullable: true }),
    content: new FormControl<string | null>(null),
    files: new FormControl<CoreFormFile[]>([], { nonNullable: true }),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: SUBMISSION,
    sync: AddonModWorkshopSync,
    isSingle: true,
    // Whoever takes up again what they wanted to delete begins with what the site has.
    fill: ({ title, content, isDeleted, wasChanged }) =>
      isDeleted && !wasChanged ? undefined : { title, content: content || null },
    read: (id) => this.readSubmission(siteIdOf(id)),
    save: (id, { title, content, files }, base) => {
      const workshop = this.content.value()!;

      return AddonModWorkshopSync.save(SUBMISSION, {
        id,
        instance: workshop.id,
        siteId: this.content.siteId,
        data: {
          ...base,
          workshopid: workshop.id,
          title: title.trim(),
          content: workshop.submissiontypetext ? CoreText.formatHtmlLines(content ?? '') : '',
        },
        files: workshop.submissiontypefile ? files : [],
      });
    },
  });
  protected readonly content = pageContent({
    read: (options) => this.read(options),
    expire: (siteId) => AddonModWorkshop.invalidateContent(this.cmId, this.courseId, siteId),
    // Whether it is too late is worth a question to the site.
    isLive: () => true,
    seen: async (workshop) => this.logView(workshop),
  });

  /** What to say about each field that still needs something, from the first attempt to save on. */
  protected readonly missing = computed<{ title?: string; text?: string; files?: string }>(() => {
    const { title, content, files } = this.editor.input();
    const { submissiontypetext: text = 0, submissiontypefile: file = 0 } =
      this.content.value() ?? {};
    const hasText = !!text && !!content;
    const hasFiles = !!file && files.length > 0;
    if (!this.wasTried()) {
      return {};
    }
    // Where neither is required by itself, one of them is.
    const needsAny = !hasText && !hasFiles && text !== 2 && file !== 2;
    const needsText = !hasText && (text === 2 || (needsAny && !!text && !file));
    const needsFile = !hasFiles && (file === 2 || (needsAny && !!file && !text));

    return {
      ...(!title.trim() && { title: 'addon.mod_workshop.submissionrequiredtitle' }),
      ...(needsAny &&
        !needsText &&
        !needsFile && { text: 'addon.mod_workshop.submissionrequiredcontent' }),
      ...(needsText && { text: 'addon.mod_workshop.submissionrequiredtext' }),
      ...(needsFile && { files: 'addon.mod_workshop.submissionrequiredfile' }),
    };
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly wasTried = signal(false);
  private readonly submissionId = CoreNavigator.getRouteNumberParam('submissionId') ?? 0;
  private isOpened = false;

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected async save(): Promise<void> {
    const isSafe = !this.editor.isChanged() && !this.editor.problem();
    if (!isSafe && ((await this.tellWhatIsMissing()) || !(await this.editor.save()))) {
      return;
    }
    await CoreNavigator.leavePage(this.element);
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  private async read(options: CorePageReadOptions): Promise<ShownWorkshop> {
    const workshop = await readWorkshop(this.cmId, options);
    const own = ownSubmission(workshop);
    if (this.submissionId && own?.id !== this.submissionId) {
      throw new CoreError(Translate.instant('addon.mod_workshop.notyours'));
    }
    const canSave = canSubmit(workshop.access, !own?.id);
    if (this.isOpened) {
      this.editor.isReadOnly.set(!canSave);
      return workshop;
    }
    if (own?.id) {
      // The site has refused a new one, since they have handed in this one elsewhere.
      await moveBegun(SUBMISSION, this.content.siteId, workshop.id, String(own.id));
    }
    await this.editor.open(workshop.id, own && (own.unsent?.id ?? String(own.id)));
    this.editor.allow(canSave, 'addon.mod_workshop.submissionsended');
    this.isOpened = true;

    return workshop;
  }

  /** The submission as the site has it now, to be changed. */
  private async readSubmission(submissionId?: number) {
    if (!submissionId) {
      return undefined;
    }
    const { submissions } = await AddonModWorkshop.getWorkshop(this.cmId, {
      siteId: this.content.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
    const submission = submissions.find(({ id }) => id === submissionId);
    if (!submission) {
      return undefined;
    }
    const { title, content, attachmentfiles, timemodified } = submission;

    return { title, content: content || null, files: [...attachmentfiles], timemodified };
  }

  /** Marks what is missing, and leads there. */
  private async tellWhatIsMissing(): Promise<boolean> {
    this.wasTried.set(true);
    const [first] = Object.values(this.missing());
    if (!first) {
      return false;
    }
    await CoreDom.scrollToInputError(this.editor.element as HTMLElement);
    void CoreDomUtils.showAlertTranslated('core.notice', first);

    return true;
  }

  private logView({ id, name }: ShownWorkshop): void {
    const { cmId, submissionId } = this;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: `mod_workshop_${submissionId ? 'update' : 'add'}_submission`,
      name,
      data: { id, submissionid: submissionId, category: 'workshop' },
      url: `/mod/workshop/submission.php?cmid=${cmId}&id=${submissionId}&edit=on`,
    });
  }
}
