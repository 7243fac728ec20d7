import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreReminders, CoreRemindersService } from '@/services/reminders/reminders';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { chooseReminder } from '@/ui/reminders/choose-reminder';
import { AddonCalendar } from '../services/calendar';

const { DISABLED } = CoreRemindersService;

/** When people are reminded of events, unless they choose another time for one. */
@Component({
  selector: 'page-addon-calendar-settings',
  template: `
    <core-page-header>{{ 'addon.calendar.settings' | translate }}</core-page-header>
    <ion-content>
      @if (defaultTimeLabel) {
        <div class="reading-width">
          <ion-item button detail (click)="changeDefaultTime($event)">
            <ion-label>
              <h2>{{ 'addon.calendar.defaultnotificationtime' | translate }}</h2>
              <p>{{ defaultTimeLabel }}</p>
            </ion-label>
          </ion-item>
          <core-notice icon="fas-circle-info">{{
            'addon.calendar.reminderswhileopen' | translate
          }}</core-notice>
        </div>
      }
    </ion-content>
  `,
  styles: `
    core-notice {
      padding: var(--space-3) var(--space-4);
      font-size: var(--text-small);
    }
  `,
  imports: [
    CoreNoticeComponent,
    CorePageHeaderComponent,
    IonContent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarSettingsPage implements OnInit {
  defaultTime = DISABLED;
  defaultTimeLabel = '';

  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnInit(): Promise<void> {
    await this.updateDefaultTimeLabel();
  }

  protected async changeDefaultTime(event: Event): Promise<void> {
    const choice = await chooseReminder(event, {
      initialValue: this.defaultTime,
      noReminderLabel: 'core.settings.disabled',
    });
    if (!choice) {
      return;
    }
    try {
      await CoreReminders.setDefaultNotificationTime(choice.timeBefore ?? DISABLED, this.siteId);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
    await this.updateDefaultTimeLabel();
    // The events that have the usual reminder get the new one.
    void CoreUtils.ignoreErrors(AddonCalendar.updateSiteEventReminders(this.siteId));
  }

  private async updateDefaultTimeLabel(): Promise<void> {
    this.defaultTime = await CoreReminders.getDefaultNotificationTime(this.siteId);
    const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(this.defaultTime);
    this.defaultTimeLabel = CoreReminders.getUnitValueLabel(value, unit);
  }
}
