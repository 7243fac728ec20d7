/*
 * Shows the competencies of one plan or one course as a list. `findPlace()` tells which of the two
 * it is, and the place brings the source that `CoreListPage` works with. The page for a single
 * competency takes its source from `findPlace()` too.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { AddonCompetencyRatingComponent } from '../rating';
import type {
  AddonCompetencyCompetenciesSource,
  AddonCompetencyListedCompetency,
} from './competencies-sources';
import { type CompetencyPlace, findPlace } from './competency-places';

/** The competencies of a plan or a course, beside the one chosen. */
@Component({
  selector: 'page-addon-competency-competencies',
  templateUrl: './competencies-page.html',
  imports: [
    AddonCompetencyRatingComponent,
    CoreFormatTextComponent,
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCompetencyCompetenciesPage extends CoreListPage<
  AddonCompetencyListedCompetency,
  AddonCompetencyCompetenciesSource
> {
  /**
   * Has to stand before `emptyText`, which reads it while the fields are set up. Fields are set
   * after the base constructor, so `getSource()` can't be used any earlier.
   */
  private readonly place: CompetencyPlace = findPlace();
  /**
   * A place without a `courseId` gets the general text.
   */
  protected readonly emptyText = this.place.courseId
    ? 'addon.competency.nocompetenciesincourse'
    : 'addon.competency.nocompetencies';

  protected getSource(): AddonCompetencyCompetenciesSource {
    return this.place.source;
  }
}
