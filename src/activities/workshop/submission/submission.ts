import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreUtils } from '@/services/util/utils';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { gradeOf, type ShownSubmission, type ShownWorkshop } from '../shown-workshop';
import { AddonModWorkshop } from '../workshop-service';

/** What somebody has handed in, and what they got for it. */
@Component({
  selector: 'addon-mod-workshop-submission',
  template: `
    <div class="author">
      <core-user-avatar [user]="author()" [courseId]="workshop().course" />
      <p>
        {{ submission().authorfullname }}
        <span class="text-quiet">
          @if (submission().unsent; as unsent) {
            <core-not-sent
              [text]="submission().deleted ? 'core.deletedoffline' : 'core.notsent'"
              [of]="unsent"
            />
          } @else {
            {{ submission().timemodified * 1000 | coreFormatDate: 'strftimerecentfull' }}
          }
        </span>
      </p>
      @if (grade(); as grade) {
        <strong>
          {{ 'addon.mod_workshop.gradeoutof' | translate: { $a: grade } }}
          @if (grade.calculated) {
            <small class="text-quiet">
              {{ 'addon.mod_workshop.calculatedgrade' | translate: { $a: grade.calculated } }}
            </small>
          }
        </strong>
      }
    </div>
    @if (submission().unsent?.problem; as problem) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        {{ 'core.course.workrefused' | translate: { $a: problem } }}
      </core-notice>
    }
    <core-format-text
      [text]="submission().content"
      [component]="component"
      [componentId]="workshop().coursemodule"
    />
    @if (submission().attachmentfiles.length) {
      <core-files
        showInline
        [files]="submission().attachmentfiles"
        [component]="component"
        [componentId]="workshop().coursemodule"
      />
    }
  `,
  styleUrl: './submission.scss',
  imports: [
    CoreFilesComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    CoreNoticeComponent,
    CoreUserAvatarComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopSubmissionComponent {
  readonly workshop = input.required<ShownWorkshop>();
  readonly submission = input.required<ShownSubmission>();

  protected readonly component = AddonModWorkshop.component;
  protected readonly author = computed(() => {
    const { authorid, authorfullname, authorpictureurl } = this.submission();

    return { id: authorid, fullname: authorfullname, profileimageurl: authorpictureurl };
  });
  protected readonly grade = computed(() => {
    const { grade: calculated, gradeover } = this.submission();
    const grade = gradeOf(this.submission());

    return grade === undefined
      ? undefined
      : {
          grade: CoreUtils.formatFloat(grade),
          max: this.workshop().grade,
          calculated: gradeover === undefined ? '' : CoreUtils.formatFloat(calculated),
        };
  });
}
