/*
 * Shows one competency of a person, in the plan or course that `findPlace()` finds. The place does
 * the reading, expiring and logging, so the page needn't know which of the two it is in.
 * `pageContent` gets these as callbacks, and `itemPage` joins the content with the list that the
 * competency belongs to. Related competencies open by a path next to the page's own.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreItemComponent } from '@/ui/list/item';
import { itemPage } from '@/ui/list/item-page';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { pageContent } from '@/ui/page-content/page-content';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import { CoreUserDetailComponent } from '../../components/user-detail';
import { AddonCompetencyHelper } from '../competency-helper';
import { AddonCompetencyPathComponent } from '../competency-path';
import { ADDON_COMPETENCY_SUMMARY_PAGE_NAME } from '../pages';
import { AddonCompetencyPersonComponent } from '../person';
import { findPlace } from './competency-places';

/** How well somebody does one thing, what proves it, and in a course, what teaches it. */
@Component({
  selector: 'page-addon-competency-competency',
  templateUrl: './competency-page.html',
  styleUrls: ['../details.scss', './competency-page.scss'],
  imports: [
    AddonCompetencyPathComponent,
    AddonCompetencyPersonComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreLinkDirective,
    CoreModIconComponent,
    CoreUserAvatarComponent,
    CoreUserDetailComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyCompetencyPage {
  readonly competencyId = CoreNavigator.getRequiredRouteNumberParam('competencyId');

  /**
   * Must be set before `page`, which takes `place.source` at once. The callbacks in `content` read
   * it only when they are called.
   */
  protected readonly place = findPlace();
  protected readonly content = pageContent({
    read: (options) => this.place.read(this.competencyId, options),
    expire: (siteId) => this.place.expire(this.competencyId, siteId),
    // Logging gets what was shown, since a place may need more than the id: for a plan, the
    // service picks the site function by the plan's status.
    seen: (shown, siteId) => this.place.logView(this.competencyId, shown, siteId),
    failureText: 'addon.competency.errorcompetency',
  });
  /**
   * Uses both `content` and `place` right away, so it has to come after them.
   */
  protected readonly page = itemPage(this.content, new CoreBesideList(this.place.source));
  protected readonly ownId = CoreSites.getCurrentSiteUserId();
  /**
   * Handed over without its object, which works because `describeEvidence` doesn't use `this`. If
   * it ever does, this needs a wrapping function.
   */
  protected readonly describe = AddonCompetencyHelper.describeEvidence;

  /**
   * Kept from when the page is created, so a later change of the current route doesn't alter it.
   */
  private readonly path = CoreNavigator.getRouteFullPath(CoreNavigator.getCurrentRoute()!);

  async openCompetencySummary(id: number): Promise<void> {
    // Cuts off the last segment, which has to be the competency's id. From `a/b/12`, competency 15
    // leads to `a/b/15/` and the name of the summary page.
    const siblings = this.path.slice(0, this.path.lastIndexOf('/'));
    await CoreNavigator.navigate(`${siblings}/${id}/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`);
  }
}
