import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreGroups } from '@/services/course/groups';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonModLessonLessonData } from '../lesson.contract';
import { ADDON_MOD_LESSON_PAGE_NAME, AddonModLesson } from '../lesson-service';

/** What the students of a group have done in a lesson, for their teachers. */
@Component({
  selector: 'addon-mod-lesson-report',
  templateUrl: './lesson-report.html',
  styleUrl: './lesson-report.scss',
  imports: [
    CoreDurationPipe,
    CoreEmptyBoxComponent,
    CoreGroupSelectorComponent,
    CorePageContentComponent,
    CoreProgressBarComponent,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonReportComponent {
  readonly lesson = input.required<AddonModLessonLessonData>();
  /** The group that a link asks for. */
  readonly firstGroup = input<number>();

  protected readonly group: CoreShownChoice<number | undefined> = new CoreShownChoice(
    () => this.report.value()?.group,
    () => this.firstGroup(),
  );
  readonly report = pageContent({
    read: async (options) => {
      const [lesson, wanted] = [this.lesson(), this.group.value()];
      const groupInfo = await CoreGroups.getActivityGroupInfo(
        lesson.coursemodule,
        true,
        options.siteId,
      );
      const group = CoreGroups.validateGroupId(wanted, groupInfo);
      const overview = await AddonModLesson.getRetakesOverview(lesson, group, options);

      return { groupInfo, group, overview };
    },
    isLive: () => true,
    rereadOn: [ACTIVITY_WORK_CHANGED],
  });
  /** Average, highest and lowest; scores in percent, times in seconds. */
  protected readonly rows = computed(() => {
    const { overview } = this.report.value() ?? {};

    return overview
      ? [
          { text: 'average', score: overview.avescore, time: overview.avetime },
          { text: 'high', score: overview.highscore, time: overview.hightime },
          { text: 'low', score: overview.lowscore, time: overview.lowtime },
        ]
      : [];
  });

  protected async setGroup(group?: number): Promise<void> {
    await this.group.choose(group, () => this.report.load());
  }

  protected async openRetake(userId: number): Promise<void> {
    const { course, coursemodule } = this.lesson();
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_LESSON_PAGE_NAME}/${course}/${coursemodule}/user-retake/${userId}`,
    );
  }

  protected readonly round = Math.round;
}
