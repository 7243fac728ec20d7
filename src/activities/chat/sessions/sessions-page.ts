import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModChatSession } from '../chat.contract';
import { AddonModChatSessionsSource } from './sessions-source';

/** Of more people than these, only the first ones are named at once. */
const MOST_NAMED = 4;

/** The past talks of a chat. */
@Component({
  selector: 'page-addon-mod-chat-sessions',
  templateUrl: './sessions-page.html',
  styles: `
    ion-toggle {
      margin: var(--space-2) var(--space-4);
    }
  `,
  imports: [
    CoreDurationPipe,
    CoreFormatDatePipe,
    CoreGroupSelectorComponent,
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonToggle,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModChatSessionsPage extends CoreListPage<
  AddonModChatSession,
  AddonModChatSessionsSource
> {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  private readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  /** Those of which everybody is named. */
  private readonly unfolded = new Set<number>();

  protected getSource(): AddonModChatSessionsSource {
    return CoreItemsSourcesTracker.getOrCreateSource(AddonModChatSessionsSource, [
      this.courseId,
      this.cmId,
    ]);
  }

  protected usersOf({ sessionstart, sessionusers }: AddonModChatSession) {
    return sessionusers.length > MOST_NAMED && !this.unfolded.has(sessionstart)
      ? sessionusers.slice(0, MOST_NAMED - 1)
      : sessionusers;
  }

  /** Who said how much. */
  protected namesOf(session: AddonModChatSession): string {
    return this.usersOf(session)
      .map(({ userfullname, messagecount }) =>
        messagecount ? `${userfullname} (${messagecount})` : userfullname,
      )
      .join(', ');
  }

  protected showMoreUsers({ sessionstart }: AddonModChatSession): void {
    this.unfolded.add(sessionstart);
  }
}
