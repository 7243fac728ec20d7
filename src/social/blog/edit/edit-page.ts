import { ChangeDetectionStrategy, Component, ElementRef, inject } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { siteIdOf } from '@/services/sync/item-ids';
import { showSending } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { field } from '@/ui/item-editor/field';
import { CoreItemButtonsComponent } from '@/ui/item-editor/item-buttons';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent, type CorePageWithItem } from '@/ui/list/item';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { AddonBlog, AddonBlogProvider } from '../blog';
import { ENTRY } from '../blog-offline';
import { ADDON_BLOG_SITE_SYNC_ID, AddonBlogSync } from '../blog-sync';
import type { AddonBlogEntriesFilter, AddonBlogEntryText } from '../blog.contract';

/** Where somebody writes an entry of the blog, or changes one. */
@Component({
  selector: 'addon-blog-edit-entry',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreItemButtonsComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    CoreRichTextEditorComponent,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonToggle,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlogEditEntryPage
  extends CoreCoursePageLoad
  implements CorePageWithInput, CorePageWithItem
{
  readonly beside = new CoreBesideList();

  /** What the entry is about, or could be. */
  courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected courseName = '';
  protected moduleName = '';

  protected readonly maxFiles = 99;
  protected readonly component = AddonBlogProvider.COMPONENT;
  /** "0" for a new entry. */
  protected readonly slug = CoreNavigator.getRouteParam<string>('id')!;
  protected readonly isNew = this.slug === '0';
  protected readonly form = new FormGroup({
    subject: field(''),
    summary: new FormControl<string | null>(null),
    publishState: field<AddonBlogEntryText['publishstate']>('site'),
    files: field<CoreFormFile[]>([]),
    associateWithCourse: field(!!this.courseId),
    associateWithModule: field(!!this.cmId),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: ENTRY,
    sync: AddonBlogSync,
    fill: (entry) => this.inputOf(entry),
    read: (id) => this.readEntry(id),
    save: (id, input, base) => {
      const { subject, summary, publishState, files } = input;

      return showSending(
        AddonBlogSync.send(ENTRY, {
          siteId: this.siteId,
          id,
          data: {
            ...base,
            subject: subject.trim(),
            summary: CoreText.formatHtmlLines(summary!),
            publishstate: publishState,
            courseid: input.associateWithCourse ? this.courseId : 0,
            coursemoduleid: input.associateWithModule ? this.cmId : 0,
          },
          files,
        }),
        // The entry may be out of sight.
        'core.saved',
      );
    },
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected get canSave(): boolean {
    const { subject, summary } = this.editor.input();

    return !!subject.trim() && !!summary && (this.isNew || this.editor.isChanged());
  }

  protected async save(): Promise<void> {
    if (this.canSave && (await this.editor.save())) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.refresh(refresher);
  }

  protected async fetchContent(): Promise<void> {
    if (!(await AddonBlog.isEditingEnabled(this.siteId))) {
      throw new CoreError(Translate.instant('addon.blog.cannotwrite'));
    }
    const about = [this.courseId, this.cmId].join(' ');
    await (this.isNew
      ? this.editor.open(ADDON_BLOG_SITE_SYNC_ID, undefined, `about ${about}`)
      : this.editor.open(ADDON_BLOG_SITE_SYNC_ID, this.slug));
  }

  protected async invalidateContent(): Promise<void> {}

  /** The names of what the entry is about. The form is there without them. */
  protected override async afterLoad(): Promise<void> {
    const { courseId, cmId, siteId } = this;
    if (courseId && courseId !== CoreSites.getCurrentSiteHomeId()) {
      const found = await CoreUtils.ignoreErrors(CoreCourseHelper.getCourse(courseId, siteId));
      this.courseName = CoreText.cleanTags(found?.course.fullname, { singleLine: true });
    }
    if (cmId) {
      const reading = CoreCourse.getModule(cmId, courseId, { siteId });
      const name = (await CoreUtils.ignoreErrors(reading))?.name;
      this.moduleName = CoreText.cleanTags(name, { singleLine: true });
    }
  }

  /** The entry as the site has it now, to be changed. */
  private async readEntry(slug: string) {
    const id = siteIdOf(slug);
    if (!id) {
      return undefined;
    }
    const list = CoreNavigator.getRouteParam<AddonBlogEntriesFilter>('filters');
    const entry = await AddonBlog.getEntry(id, list, this.siteId);
    if (!entry) {
      return undefined;
    }
    if (entry.userid !== CoreSites.getCurrentSiteUserId()) {
      throw new CoreError(Translate.instant('addon.blog.cannotwrite'));
    }

    return {
      ...this.inputOf(entry),
      files: [...entry.attachmentfiles],
      timemodified: entry.lastmodified,
    };
  }

  private inputOf({ subject, summary, publishstate, ...about }: AddonBlogEntryText) {
    this.courseId = about.courseid || this.courseId;
    this.cmId = about.coursemoduleid || this.cmId;

    return {
      subject,
      summary,
      publishState: publishstate,
      associateWithCourse: !!about.courseid,
      associateWithModule: !!about.coursemoduleid,
    };
  }
}
