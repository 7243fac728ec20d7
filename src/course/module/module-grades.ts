import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { hasValue } from '@/services/grades/format-table';
import type { CoreGradeRow } from '@/services/grades/grades-helper';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';

/** What a grade may tell beside its value, in this order. Each has a text "core.grades." + its name. */
const DETAILS = [
  'weight',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const;

/** Somebody's grades in an activity, each with details that unfold. */
@Component({
  selector: 'core-course-module-grades',
  templateUrl: './module-grades.html',
  styleUrl: './module-grades.scss',
  imports: [CoreFormatTextComponent, IonBadge, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleGradesComponent {
  readonly grades = input.required<CoreGradeRow[]>();

  protected readonly hasValue = hasValue;

  protected toggleGrade(grade: CoreGradeRow): void {
    grade.expanded = !grade.expanded;
  }

  protected detailsOf(grade: CoreGradeRow): { name: string; value: string }[] {
    return DETAILS.flatMap((name) => (hasValue(grade[name]) ? [{ name, value: grade[name] }] : []));
  }
}
