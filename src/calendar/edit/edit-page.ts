import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  ElementRef,
  OnDestroy,
  OnInit,
  viewChild,
} from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import type { CoreCourseCategoryRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { CoreGroups } from '@/services/course/groups';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  CoreReminders,
  CoreRemindersService,
  isReminderInTime,
} from '@/services/reminders/reminders';
import { CoreSites } from '@/services/sites/sites';
import { CoreSync } from '@/services/sync/sync';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { CoreReminderChoice } from '@/ui/reminders/set-reminder-menu';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import {
  ADDON_CALENDAR_COMPONENT,
  AddonCalendarEventType,
  type AddonCalendarOfflineNames,
} from '../event';
import { AddonCalendar, AddonCalendarProvider } from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';
import { AddonCalendarOffline, CALENDAR_GROUP } from '../services/offline';
import { AddonCalendarSync } from '../services/sync';
import {
  findProblem,
  inputOfEvent,
  inputOfUnsent,
  makeEventForm,
  secondsOf,
  toSubmittedEvent,
} from './event-form';

interface Reminder {
  /** Seconds before the event; absent for the usual time. */
  time?: number;
  label: string;
}

interface Choice {
  id: number;
  name: string;
}

const { COURSE, GROUP, CATEGORY } = AddonCalendarEventType;

/** Makes an event, or changes one. */
@Component({
  selector: 'page-addon-calendar-edit-event',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreBackButton,
    CoreDateTimeComponent,
    CoreInputErrorsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonButtons,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonInput,
    IonItem,
    IonRadio,
    IonRadioGroup,
    IonRefresher,
    IonRefresherContent,
    IonSelect,
    IonSelectOption,
    IonSpinner,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarEditEventPage implements OnInit, DoCheck, OnDestroy {
  /** Negative for one that the site doesn't know yet; nothing for a new one. */
  eventId = CoreNavigator.getRouteNumberParam('eventId') || undefined;
  loaded = false;
  errorMessage?: string;

  protected readonly component = ADDON_CALENDAR_COMPONENT;
  protected readonly title = this.eventId ? 'addon.calendar.editevent' : 'addon.calendar.newevent';
  private readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly form = makeEventForm(
    CoreNavigator.getRouteNumberParam('timestamp'),
    this.courseId,
  );

  protected eventTypes: { name: string; value: AddonCalendarEventType }[] = [];
  protected categories: CoreCourseCategoryRecord[] = [];
  protected courses: Choice[] = [];
  protected groups: Choice[] = [];
  protected loadingGroups = false;
  /** The groups of a course are known. */
  protected courseGroupSet = false;
  protected eventRepeatId?: number;
  protected otherEventsCount = 0;
  /** A change of the whole series waits to be sent: it can't become one of this event alone. */
  protected isSeriesUnsent = false;

  protected readonly remindersEnabled = CoreReminders.isEnabled();
  protected reminders: Reminder[] = [];

  private readonly site = CoreSites.getRequiredCurrentSite();
  /** A new event has it before it is saved: several tries to send it make one event. */
  private readonly newId = AddonCalendarOffline.createId();
  private readonly formElement = viewChild<ElementRef<HTMLFormElement>>('formElement');
  private readonly input = new CoreInputState(() =>
    this.loaded ? { ...this.form.getRawValue(), reminders: this.reminders } : undefined,
  );
  private readonly latestGroups = new CoreLatest();
  private gotEventData = false;
  private showAll = false;
  private usualTime?: number;
  private blockedId?: number;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    this.followStart();
    await Promise.all([this.initReminders(), this.fetchData()]);
    this.loaded = true;
    this.input.noteSaved();
  }

  ngDoCheck(): void {
    this.input.follow();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.unblockSync();
    this.input.end();
  }

  protected async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    const { id } = this.site;
    await CoreUtils.ignoreErrors(
      Promise.all([
        AddonCalendar.invalidateRights(id),
        CoreCourses.invalidateCategories(0, true, id),
        CoreCourses.invalidateUserCourses(id),
        CoreCourses.invalidateCoursesByField('', '', id),
      ]),
    );
    await this.fetchData();
    await refresher?.complete();
  }

  protected async typeSelected(): Promise<void> {
    // The course may have been chosen before.
    if (!this.courseGroupSet) {
      await this.showGroups();
    }
  }

  protected async groupCourseSelected(): Promise<void> {
    this.form.controls.groupid.reset();
    await this.showGroups();
  }

  // Reminders of a new event.

  protected async addReminder(event: Event): Promise<void> {
    const { CoreRemindersSetReminderMenuComponent } =
      await import('@/ui/reminders/set-reminder-menu');
    const choice = await CorePopovers.open<CoreReminderChoice>({
      component: CoreRemindersSetReminderMenuComponent,
      componentProps: { eventTime: secondsOf(this.form.value.timestart ?? null) },
      event,
    });
    if (choice?.timeBefore !== undefined) {
      const time = choice.timeBefore;
      const isThere = this.reminders.some((reminder) => (reminder.time ?? this.usualTime) === time);
      this.reminders = isThere
        ? this.reminders
        : [...this.reminders, { time, label: labelOf(time) }];
    }
  }

  protected isTooLate({ time = this.usualTime }: Reminder): boolean {
    return !isReminderInTime(secondsOf(this.form.value.timestart ?? null), time ?? 0);
  }

  protected removeReminder(reminder: Reminder): void {
    this.reminders = this.reminders.filter((other) => other !== reminder);
  }

  // Saving, and leaving.

  protected async submit(): Promise<void> {
    const input = this.form.getRawValue();
    const problem = findProblem(input, !!this.eventRepeatId);
    if (problem) {
      await CoreDomUtils.showErrorModal(problem, true);
      return;
    }

    const siteId = this.site.id;
    const event = toSubmittedEvent(input, this.eventRepeatId);
    const saved = await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      const result = await AddonCalendar.submitEvent(this.eventId ?? this.newId, event, {
        siteId,
        names: this.chosenNames,
        reminders: this.eventId ? undefined : this.reminders.map(({ time }) => time),
      });
      if (result.sent) {
        const count = event.repeats ?? (event.repeateditall ? this.otherEventsCount + 1 : 1);
        await CoreUtils.ignoreErrors(
          AddonCalendarHelper.refreshAfterChangeEvent(event, count, siteId),
        );
      }
      return result;
    });
    if (!saved) {
      return;
    }

    CoreForms.triggerFormSubmittedEvent(this.formElement()?.nativeElement, saved.sent, siteId);
    if (!saved.sent) {
      void CoreToasts.show({ message: 'core.datastoredoffline', translateMessage: true });
    }
    this.returnToList(saved.event.id);
  }

  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    CoreForms.triggerFormCancelledEvent(this.formElement()?.nativeElement, this.site.id);

    return true;
  }

  private returnToList(savedId: number): void {
    this.unblockSync();
    const { NEW_EVENT_EVENT, EDIT_EVENT_EVENT } = AddonCalendarProvider;
    if (this.eventId && this.eventId > 0) {
      CoreEvents.trigger(EDIT_EVENT_EVENT, { eventId: this.eventId }, this.site.id);
    } else {
      const change = { eventId: savedId, oldEventId: this.eventId };
      CoreEvents.trigger(NEW_EVENT_EVENT, change, this.site.id);
    }
    this.input.noteSaved();
    void CoreNavigator.back();
  }

  /** What the screens call the course, group or category until the site tells. */
  private get chosenNames(): AddonCalendarOfflineNames {
    const { courseid, groupcourseid, groupid, categoryid, eventtype } = this.form.getRawValue();
    const nameOf = (list: Choice[], id?: number | '') => list.find((one) => one.id === id)?.name;

    return {
      course: nameOf(this.courses, eventtype === GROUP ? groupcourseid : courseid),
      group: nameOf(this.groups, groupid),
      category: nameOf(this.categories, categoryid),
    };
  }

  // Loading.

  private async fetchData(): Promise<void> {
    const { id: siteId } = this.site;
    try {
      const [types, access] = await Promise.all([
        AddonCalendar.getAllowedEventTypes(this.courseId, siteId).catch((error) => {
          if (CoreNetwork.isOnline()) {
            throw error;
          }
          // Without a connection, everybody can still write down what they plan themselves.
          return { user: true, site: false, category: false, course: false, groups: false };
        }),
        CoreUtils.ignoreErrors(AddonCalendar.getAccessInformation(this.courseId, siteId)),
      ]);
      const options = AddonCalendarHelper.getEventTypeOptions(types);
      if (!options.length) {
        throw new CoreError(Translate.instant('addon.calendar.nopermissiontoupdatecalendar'));
      }
      this.showAll =
        CoreUtils.isTrueOrOne(this.site.getStoredConfig('calendar_adminseesall')) &&
        !!access?.canmanageentries;
      await Promise.all([
        types.category ? this.fetchCategories() : undefined,
        types.course || types.groups ? this.fetchCourses() : undefined,
        this.eventId && !this.gotEventData ? this.fetchEvent() : undefined,
      ]);

      const { eventtype } = this.form.controls;
      if (!eventtype.value) {
        eventtype.setValue(types.course ? COURSE : options[0].value);
      }
      // An event keeps its type, whatever its author may make now.
      this.eventTypes = options.some(({ value }) => value === eventtype.value)
        ? options
        : [
            {
              name: `addon.calendar.type-${eventtype.value}`,
              value: eventtype.value as AddonCalendarEventType,
            },
            ...options,
          ];
      await this.loadGroups();
      this.errorMessage = undefined;
    } catch (error) {
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.errorloadingcontent');
    }
  }

  private async fetchEvent(): Promise<void> {
    const { id: siteId } = this.site;
    await AddonCalendarSync.waitForSync(CALENDAR_GROUP, siteId);
    this.blockSync();
    let unsent = await AddonCalendarOffline.getEvent(this.eventId!, siteId);
    if (!unsent && this.eventId! < 0) {
      // It was sent before this page could keep it back: go on with the event that the site has made of it.
      this.eventId =
        (await AddonCalendarOffline.getServerId(this.eventId!, siteId)) ?? this.eventId;
      this.blockSync();
      unsent = await AddonCalendarOffline.getEvent(this.eventId!, siteId);
    }
    this.isSeriesUnsent = !!unsent?.repeateditall;
    unsent ??= (await AddonCalendar.getUnsentEvents(siteId)).find(({ id }) => id === this.eventId);
    if (this.eventId! > 0 || !unsent) {
      const read = AddonCalendar.getEventById(this.eventId!, { siteId });
      const event = unsent ? await CoreUtils.ignoreErrors(read) : await read;
      if (event && !event.canedit) {
        throw new CoreError(Translate.instant('addon.calendar.nopermissiontochange'));
      }
      this.eventRepeatId = event?.repeatid ?? unsent?.repeatid;
      this.otherEventsCount = Math.max(0, (event?.eventcount ?? 1) - 1);
      if (event && !unsent) {
        this.form.patchValue(inputOfEvent(event));
      }
    }
    if (unsent) {
      this.form.patchValue(inputOfUnsent(unsent));
    }
    this.gotEventData = true;
  }

  private async fetchCategories(): Promise<void> {
    this.categories = await CoreCourses.getCategories(0, true, { siteId: this.site.id });
  }

  private async fetchCourses(): Promise<void> {
    const options = { siteId: this.site.id };
    const courses = this.showAll
      ? await CoreCourses.getCoursesByField('', '', options)
      : await CoreCourses.getUserCourses(options);
    this.courses = courses
      .filter(({ id }) => id !== this.site.getSiteHomeId())
      .map(({ id, fullname }) => ({ id, name: CoreText.cleanTags(fullname, { singleLine: true }) }))
      .sort((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase()));
  }

  private async showGroups(): Promise<void> {
    try {
      await this.loadGroups();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  private async loadGroups(): Promise<void> {
    const { eventtype, groupcourseid: courseId } = this.form.getRawValue();
    if (eventtype !== GROUP || !courseId) {
      return;
    }
    this.loadingGroups = true;
    this.courseGroupSet = false;
    try {
      this.groups = await this.latestGroups.run(() =>
        CoreGroups.getUserGroupsInCourse(courseId, this.site.id),
      );
      this.courseGroupSet = true;
    } finally {
      this.loadingGroups = false;
    }
  }

  private async initReminders(): Promise<void> {
    if (!this.remindersEnabled || this.eventId) {
      return;
    }
    this.usualTime = await CoreReminders.getDefaultNotificationTime(this.site.id);
    if (this.usualTime !== CoreRemindersService.DISABLED) {
      this.reminders = [{ label: labelOf(this.usualTime, true) }];
    }
  }

  /** The end moves with the beginning. */
  private followStart(): void {
    const { timestart, timedurationuntil } = this.form.controls;
    let former = timestart.value;
    timestart.valueChanges.subscribe((value) => {
      if (former && value && this.loaded && timedurationuntil.value) {
        const end = secondsOf(timedurationuntil.value) + secondsOf(value) - secondsOf(former);
        timedurationuntil.setValue(CoreTimeUtils.toDatetimeFormat(end * 1000));
      }
      former = value ?? former;
    });
  }

  private blockSync(): void {
    this.unblockSync();
    if (!this.isDestroyed && this.eventId) {
      this.blockedId = this.eventId;
      CoreSync.blockOperation(ADDON_CALENDAR_COMPONENT, this.eventId, '', this.site.id);
    }
  }

  private unblockSync(): void {
    if (this.blockedId) {
      CoreSync.unblockOperation(ADDON_CALENDAR_COMPONENT, this.blockedId, '', this.site.id);
      this.blockedId = undefined;
    }
  }

  protected readonly types = { COURSE, GROUP, CATEGORY };
}

function labelOf(time: number, isUsual = false): string {
  const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(time);

  return CoreReminders.getUnitValueLabel(value, unit, isUsual);
}
