import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import {
  type CoreGradesTableColumn,
  type CoreGradesTableRow,
  GRADE_DETAILS,
  hasValue,
} from '@/services/grades/format-table';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';

/** Grades by category. As a summary, rows have only names and grades, and unfold the rest. */
@Component({
  selector: 'core-grades-table',
  templateUrl: './grades-table.html',
  styleUrl: './grades-table.scss',
  imports: [
    CoreFormatTextComponent,
    CoreModIconComponent,
    IonIcon,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.summary]': 'isSummary()' },
})
export class CoreGradesTableComponent {
  readonly columns = input.required<CoreGradesTableColumn[]>();
  readonly rows = input.required<CoreGradesTableRow[]>();
  readonly isSummary = input(false);
  /** Whether a row shows its details, or a category what is in it. */
  readonly isOpen = input.required<(row: CoreGradesTableRow) => boolean>();
  readonly toggled = output<CoreGradesTableRow>();

  protected readonly hasValue = hasValue;

  /** The columns beside the names. */
  protected readonly valueColumns = computed(() =>
    this.columns().filter(
      ({ name, hiddenPhone }) => name !== 'gradeitem' && !(this.isSummary() && hiddenPhone),
    ),
  );

  protected detailsOf(row: CoreGradesTableRow): { name: string; value: string }[] {
    return GRADE_DETAILS.flatMap((name) => {
      const value = row[name];

      return hasValue(value) ? [{ name, value }] : [];
    });
  }

  protected canToggle(row: CoreGradesTableRow): boolean {
    return row.itemtype === 'category' ? row.level > 0 : this.isSummary() && row.expandable;
  }
}
