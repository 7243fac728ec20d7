import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { type CoreAlertInput } from '@/services/dialogs/alert';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonCalendarScreen } from '../calendar-screen';
import { AddonCalendarEventIconComponent } from '../components/event-icon';
import {
  AddonCalendarEventsSource,
  AddonCalendarEventsSwipeItemsManager,
} from '../day/events-source';
import { type AddonCalendarEvent, nameOnOneLine } from '../event';
import { onCalendarChange, syncFromScreen } from '../screen-sync';
import { AddonCalendar, AddonCalendarProvider, readingOptions } from '../services/calendar';
import { AddonCalendarReminders } from '../services/event-reminders';
import { AddonCalendarHelper } from '../services/helper';
import { AddonCalendarOffline } from '../services/offline';
import { AddonCalendarEventRemindersComponent } from './reminders';

/** One event: when and where it is, whom it is for, and when the person wants to be reminded. */
@Component({
  selector: 'page-addon-calendar-event',
  templateUrl: './event-page.html',
  styleUrl: './event-page.scss',
  imports: [
    AddonCalendarEventIconComponent,
    AddonCalendarEventRemindersComponent,
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreRefreshMenuComponent,
    CoreSwipeNavigationDirective,
    CoreWaitingTextPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarEventPage extends AddonCalendarScreen implements OnInit, OnDestroy {
  /** Negative until the site knows it. */
  eventId = CoreNavigator.getRouteNumberParam('id') ?? 0;
  event?: AddonCalendarEvent;
  eventLoaded = false;

  /** Where its place is on a map. */
  protected encodedLocation = '';
  protected errorMessage?: string;
  protected events?: AddonCalendarEventsSwipeItemsManager;
  protected readonly canEdit = AddonCalendar.canEditEventsInSite();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteHomeId = CoreSites.getCurrentSiteHomeId();
  private timeFormat = '';
  private isLeft = false;

  constructor() {
    super();
    onCalendarChange(this.source, this.siteId, ({ deleted = [] }) => {
      if (!this.isGone(deleted)) {
        void this.refreshEvent();
      }
    });
    // The day's page has the list through which one swipes.
    const date = CoreNavigator.getRouteParam('date');
    const source =
      date && CoreItemsSourcesTracker.getSource(AddonCalendarEventsSource, [String(date)]);
    this.events = source ? new AddonCalendarEventsSwipeItemsManager(source) : undefined;
  }

  async ngOnInit(): Promise<void> {
    void this.events?.start();
    // What a month has told shows at once, then what the site has.
    await this.fetchEvent(true);
    if (!this.errorMessage) {
      await this.fetchEvent();
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.isLeft = true;
    this.events?.destroy();
  }

  /** The site home is no course to visit. */
  protected get course(): AddonCalendarEvent['course'] {
    const course = this.event?.course;

    return course?.id === this.siteHomeId ? undefined : course;
  }

  /** "Tomorrow" becomes "Today" while the page is open. */
  protected timeOf(event: AddonCalendarEvent): string {
    return AddonCalendar.formatEventTime(event, this.timeFormat);
  }

  protected override async doRefresh(isAsked = false): Promise<void> {
    if (this.eventLoaded) {
      this.isBusy = true;
      const result = await syncFromScreen(this.source, this.siteId, isAsked);
      if (!this.isGone(result?.deleted ?? [])) {
        await this.refreshEvent();
      }
    }
  }

  protected openEdit(): void {
    void CoreNavigator.navigateToSitePath(`/calendar/edit/${this.eventId}`);
  }

  protected async deleteEvent(event: AddonCalendarEvent): Promise<void> {
    let deleteAll: boolean;
    try {
      deleteAll = await this.askForDeletion(event);
    } catch (error) {
      if (!(error instanceof CoreCanceledError)) {
        throw error;
      }
      return;
    }

    const { id } = event;
    await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      if (id < 0) {
        await AddonCalendarOffline.deleteEvent(id, this.siteId);
        await AddonCalendarReminders.forget(id, this.siteId);
        this.announce(AddonCalendarProvider.NEW_EVENT_DISCARDED_EVENT);
        this.leave();
        return;
      }
      const sent = await AddonCalendar.deleteEvent(event, deleteAll, this.siteId);
      if (sent) {
        await AddonCalendar.invalidateEvents(this.siteId);
        if (deleteAll) {
          void CoreUtils.ignoreErrors(AddonCalendar.updateSiteEventReminders(this.siteId));
        }
        this.leave();
      } else {
        event.deleted = true;
      }
      CoreEvents.trigger(
        AddonCalendarProvider.DELETED_EVENT_EVENT,
        { eventId: id, sent },
        this.siteId,
      );
    });
  }

  protected async undoDelete(event: AddonCalendarEvent): Promise<void> {
    await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      await AddonCalendar.undeleteEvent(event, this.siteId);
      Object.assign(event, { deleted: false, problem: undefined });
      CoreEvents.trigger(
        AddonCalendarProvider.UNDELETED_EVENT_EVENT,
        { eventId: event.id },
        this.siteId,
      );
    });
  }

  /** Gives up changes that the site doesn't take. */
  protected async discardChanges(event: AddonCalendarEvent): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('addon.calendar.confirmdiscard');
    } catch {
      return;
    }
    await AddonCalendarOffline.discardChanges(event.id, this.siteId);
    if (event.id < 0) {
      await AddonCalendarReminders.forget(event.id, this.siteId);
      this.leave();
    }
    this.announce(AddonCalendarProvider.NEW_EVENT_DISCARDED_EVENT);
  }

  protected async fetchEvent(usesStored = false): Promise<void> {
    this.isBusy = true;
    try {
      const event = await this.readEvent(usesStored);
      const timeFormat = await AddonCalendar.getCalendarTimeFormat(this.siteId);
      if (this.isLeft) {
        return;
      }
      this.event = event;
      this.timeFormat = timeFormat;
      this.encodedLocation = event.location
        ? CoreUrl.buildAddressURL(CoreText.decodeHTML(event.location))
        : '';
      this.errorMessage = undefined;
    } catch (error) {
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('addon.calendar.errorloadevent');
    }
    this.eventLoaded = true;
    this.isBusy = false;
  }

  /** The event of the site with the changes that it doesn't have yet. */
  private async readEvent(usesStored: boolean): Promise<AddonCalendarEvent> {
    const { siteId } = this;
    const options = readingOptions(siteId, usesStored);
    const findUnsent = async () =>
      (await AddonCalendar.getUnsentEvents(siteId)).find(({ id }) => id === this.eventId);
    let unsent = await findUnsent();
    if (!unsent && this.eventId < 0) {
      // It was sent meanwhile.
      this.eventId = (await AddonCalendarOffline.getServerId(this.eventId, siteId)) ?? this.eventId;
      unsent = await findUnsent();
    }
    if (!unsent) {
      const record = await AddonCalendar.getEventById(this.eventId, options);
      const findDeletion = await AddonCalendarOffline.getDeletions(siteId);
      void CoreUtils.ignoreErrors(AddonCalendarReminders.follow([record], siteId));
      const event = await AddonCalendarHelper.formatEventData(record);
      const deletion = findDeletion(record);
      return { ...event, deleted: !!deletion, problem: deletion?.problem };
    }

    const changed = AddonCalendarHelper.formatOfflineEventData(unsent);
    const known =
      this.eventId > 0
        ? await CoreUtils.ignoreErrors(AddonCalendar.getEventById(this.eventId, options))
        : undefined;
    const findDeletion = await AddonCalendarOffline.getDeletions(siteId);
    const deletion = findDeletion(known ?? changed);
    return {
      ...(known && { repeatid: known.repeatid, eventcount: known.eventcount }),
      ...changed,
      ...(deletion && { deleted: true, problem: deletion.problem }),
    };
  }

  protected override readAgain(): Promise<void> {
    return this.refreshEvent();
  }

  private async refreshEvent(): Promise<void> {
    if (!this.isLeft) {
      await CoreUtils.ignoreErrors(AddonCalendar.invalidateEvents(this.siteId));
      await this.fetchEvent();
    }
  }

  /** Leaves an event that was deleted on the site. */
  private isGone(deleted: number[]): boolean {
    const isGone = deleted.includes(this.eventId);
    if (isGone) {
      this.leave();
    }

    return isGone;
  }

  private leave(): void {
    this.isLeft = true;
    void CoreNavigator.leavePage(this.element).then(() =>
      CoreToasts.show({
        message: 'addon.calendar.eventcalendareventdeleted',
        translateMessage: true,
        duration: ToastDuration.LONG,
      }),
    );
  }

  private announce(event: typeof AddonCalendarProvider.NEW_EVENT_DISCARDED_EVENT): void {
    CoreEvents.trigger(event, {}, this.siteId);
  }

  /** Answers whether the whole series goes. Fails when the person keeps the event. */
  private async askForDeletion({ name, eventcount = 1 }: AddonCalendarEvent): Promise<boolean> {
    const title = Translate.instant('addon.calendar.deleteevent');
    // The question is markup.
    const text = escapeMarkup(nameOnOneLine(name));
    const ask = (message: string, inputs?: CoreAlertInput[]) =>
      CoreDomUtils.showConfirm<boolean>(
        message,
        title,
        Translate.instant('core.delete'),
        undefined,
        {
          inputs,
          isDestructive: true,
        },
      );
    if (eventcount <= 1) {
      await ask(Translate.instant('addon.calendar.confirmeventdelete', { $a: text }));
      return false;
    }

    const question = { name: text, count: eventcount };
    return !!(await ask(
      Translate.instant('addon.calendar.confirmeventseriesdelete', question),
      [false, true].map((value) => ({
        type: 'radio',
        name: 'deleteall',
        checked: !value,
        value,
        label: Translate.instant(
          value ? 'addon.calendar.deleteallevents' : 'addon.calendar.deleteoneevent',
        ),
      })),
    ));
  }
}
