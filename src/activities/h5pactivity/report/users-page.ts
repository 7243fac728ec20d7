/*
 * Lists the people of an activity page by page, with their attempts and score, and opens the
 * attempts of the one tapped. The base class works on the source that getSource hands it, and the
 * rows come from there. This class adds the route's ids, a reload when profiles are renewed, the
 * way to a person and the log entry. The styles address cells by position, the person first and
 * the date second, so moving a cell in the template means changing them too.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { listen } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { PROFILES_RENEWED } from '@/services/user/user';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { logReport } from './log-report';
import { openPage } from './open-page';
import { type AddonModH5PActivityPerson, AddonModH5PActivityUsersSource } from './users-source';

/** How all who take part have done in a content. */
@Component({
  selector: 'page-addon-mod-h5pactivity-users-attempts',
  templateUrl: './users-page.html',
  styles: `
    .columns {
      flex: 1;
      display: grid;
      grid-template-columns: minmax(0, 8fr) minmax(0, 6fr) minmax(2.75rem, 2fr) minmax(0, 2fr);
      align-items: center;
      gap: var(--space-2);
      padding-block: var(--space-2);
    }
    .columns > :not(:first-child) {
      text-align: center;
    }
    .heading {
      padding-inline: var(--row-inset) calc(var(--row-inset) + var(--space-6));
      font-size: var(--text-small);
      font-weight: var(--weight-strong);
    }
    // The last word may use the room above the arrows.
    .heading > * {
      white-space: nowrap;
    }
    core-user-avatar {
      flex: none;
    }
    // Rows that lead nowhere keep the room of the arrow.
    .without-attempts {
      --detail-icon-opacity: 0;
    }
    .person {
      display: flex;
      align-items: center;
      gap: var(--space-2);
      min-width: 0;
      overflow-wrap: anywhere;
    }
    // On phones the name has a line of its own, and the figures stand below it.
    @media (max-width: 767px) {
      .columns {
        --core-avatar-size: 32px;
        grid-template-columns: minmax(0, 1fr) 3rem 5rem;
        row-gap: var(--space-1);
      }
      .columns > :first-child {
        grid-column: 1 / -1;
      }
      .heading > :first-child {
        display: none;
      }
      .columns > :not(:first-child) {
        color: var(--text-quiet);
        font-size: var(--text-small);
      }
      .columns > :nth-child(2) {
        text-align: start;
      }
    }
    // With large letters, so has the date.
    @container page (max-width: 17rem) {
      .columns {
        grid-template-columns: minmax(0, 1fr) minmax(0, 1fr);
      }
      .columns > :nth-child(2) {
        grid-column: 1 / -1;
      }
      .heading > :nth-child(2) {
        display: none;
      }
    }
  `,
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreUserAvatarComponent,
    IonContent,
    IonItem,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModH5PActivityUsersAttemptsPage extends CoreListPage<
  AddonModH5PActivityPerson,
  AddonModH5PActivityUsersSource
> {
  /**
   * Both ids get their values only once super() has returned, so code run by the base constructor
   * would find them undefined. Parameters missing from the route become 0.
   */
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  constructor() {
    super();
    // Each row holds the profile that was read along with it, so renewed profiles show only after
    // the list is loaded again. The site to listen for is settled once, when the page is built.
    listen(PROFILES_RENEWED, () => this.loadAgain(), CoreSites.getCurrentSiteId());
  }

  protected getSource(): AddonModH5PActivityUsersSource {
    // Course first, then module: both are numbers, so a swap would compile and ask for the wrong
    // content.
    return CoreItemsSourcesTracker.getOrCreateSource(AddonModH5PActivityUsersSource, [
      this.courseId,
      this.cmId,
    ]);
  }

  /**
   * A person with id 7 and at least one attempt leads to userattempts/7. Without attempts a tap
   * does nothing, which fits the hidden arrow of such rows in the styles.
   */
  protected async openUser({ attempts, userid }: AddonModH5PActivityPerson): Promise<void> {
    if (attempts.length) {
      await openPage(this.courseId, this.cmId, `userattempts/${userid}`);
    }
  }

  /**
   * Needs the activity that the source holds, so it may run only after that has been read:
   * logReport takes id and name out of it and would throw on undefined.
   */
  protected override async logView(): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    // The list type replaces the default VIEW_ITEM. No person or attempt is named, so the report
    // URL carries just the activity's id.
    await logReport(this.source.activity!, siteId, CoreAnalyticsEventType.VIEW_ITEM_LIST);
  }
}
