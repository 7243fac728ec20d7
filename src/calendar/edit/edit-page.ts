import { ChangeDetectionStrategy, Component, ElementRef, inject, OnInit } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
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
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourses } from '@/services/course/courses';
import { CoreGroups } from '@/services/course/groups';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  CoreReminders,
  CoreRemindersService,
  isReminderInTime,
} from '@/services/reminders/reminders';
import { isNotReached } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { endsSoon, unlessSilent } from '@/services/sync/patience';
import { showSending } from '@/services/sync/show-sending';
import { type CoreChoice, toChoices } from '@/services/text/choices';
import { CoreLatest, CoreOvertakenError } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreDateTimeComponent } from '@/ui/form-controls/date-time';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreMarkRequiredComponent } from '@/ui/form-controls/mark-required';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { chooseReminder } from '@/ui/reminders/choose-reminder';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import {
  ADDON_CALENDAR_COMPONENT,
  AddonCalendarEventType,
  type AddonCalendarOfflineNames,
} from '../event';
import {
  AddonCalendar,
  type AddonCalendarAllowedTypes,
  AddonCalendarProvider,
} from '../services/calendar';
import { AddonCalendarHelper } from '../services/helper';
import { AddonCalendarOffline, CALENDAR_GROUP, EVENT } from '../services/offline';
import { AddonCalendarSync } from '../services/sync';
import {
  type AddonCalendarEventInput,
  type AddonCalendarReminder,
  findProblem,
  inputOfEvent,
  inputOfUnsent,
  makeEventForm,
  moveEnd,
  secondsOf,
  toSubmittedEvent,
} from './event-form';

const { COURSE, GROUP, CATEGORY } = AddonCalendarEventType;

/** For how many milliseconds the form waits for what the site allows. Later, that is added to it. */
const PATIENCE = 4000;
/** Without the site, everybody can still write down what they plan themselves. */
const OWN_ONLY = { user: true, site: false, category: false, course: false, groups: false };

/** Makes an event, or changes one. */
@Component({
  selector: 'page-addon-calendar-edit-event',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreCollapsibleFooterDirective,
    CoreDateTimeComponent,
    CoreInputErrorsComponent,
    CoreItemFormComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMarkRequiredComponent,
    CoreNoticeComponent,
    CorePageHeaderComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonCheckbox,
    IonContent,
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
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCalendarEditEventPage implements CorePageWithInput, OnInit {
  /** Negative for one that the site doesn't know yet; nothing for a new one. */
  eventId = CoreNavigator.getRouteNumberParam('eventId') || undefined;
  loaded = false;
  errorMessage?: string;

  protected readonly component = ADDON_CALENDAR_COMPONENT;
  protected readonly title = this.eventId ? 'addon.calendar.editevent' : 'addon.calendar.newevent';
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly form = makeEventForm(
    CoreNavigator.getRouteNumberParam('timestamp'),
    this.courseId,
  );

  protected eventTypes: { name: string; value: AddonCalendarEventType }[] = [];
  /** Nothing until they were read, as with the courses. */
  protected categories?: CoreChoice[];
  protected courses?: CoreChoice[];
  /** Why there is nothing to choose from. */
  protected choicesProblem?: string;
  protected groups: CoreChoice[] = [];
  protected isNameLeft = false;
  protected loadingGroups = false;
  /** The groups of a course are known. */
  protected courseGroupSet = false;
  protected eventRepeatId?: number;
  protected otherEventsCount = 0;
  /** A change of the whole series waits to be sent: it can't become one of this event alone. */
  protected isSeriesUnsent = false;

  protected readonly remindersEnabled = CoreReminders.isEnabled();
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: EVENT,
    sync: AddonCalendarSync,
    createId: () => String(AddonCalendarOffline.createId()),
    fill: ({ event }) => {
      this.isSeriesUnsent = !!event.repeateditall;
      this.eventRepeatId ??= event.repeatid;
      return inputOfUnsent(event);
    },
    save: (id, input, base) => this.send(Number(id), input, base),
    read: (id) => this.readEvent(Number(id)),
  });

  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly latestGroups = new CoreLatest();
  private allowed: AddonCalendarAllowedTypes = OWN_ONLY;
  /** That of the event: not everybody who may change it takes part there. */
  private formerCourse?: AddonCalendarEventRecord['course'];
  private usualTime?: number;

  async ngOnInit(): Promise<void> {
    this.followStart();
    await this.initReminders();
    await this.fetchData();
    this.loaded = true;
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

  /** Whether people can choose what belongs to the kind of event. */
  protected get hasChoices(): boolean {
    const { value } = this.form.controls.eventtype;

    return value === CATEGORY
      ? !!this.categories
      : ![COURSE, GROUP].includes(value as AddonCalendarEventType) || !!this.courses;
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
    const choice = await chooseReminder(event, { eventTime: this.remindedTime });
    if (choice?.timeBefore !== undefined) {
      const { reminders } = this.form.controls;
      const time = choice.timeBefore;
      const isThere = reminders.value.some(
        (reminder) => (reminder.time ?? this.usualTime) === time,
      );
      if (!isThere) {
        reminders.setValue([...reminders.value, { time, label: labelOf(time) }]);
      }
    }
  }

  /** In seconds. Nothing for a series: what comes too late for today's event is in time for the next ones. */
  private get remindedTime(): number | undefined {
    const { repeat, timestart } = this.form.getRawValue();

    return repeat ? undefined : secondsOf(timestart);
  }

  protected isTooLate({ time = this.usualTime }: AddonCalendarReminder): boolean {
    const { dirty } = this.form.controls.timestart;
    // A new event begins now, until somebody says when: no reason to greet them with a warning.
    const isChosen = dirty || time !== this.usualTime;

    return isChosen && !isReminderInTime(this.remindedTime, time ?? 0);
  }

  protected removeReminder(reminder: AddonCalendarReminder): void {
    const { reminders } = this.form.controls;
    reminders.setValue(reminders.value.filter((other) => other !== reminder));
  }

  // Saving, and leaving.

  protected async submit(): Promise<void> {
    const input = this.form.getRawValue();
    const problem = findProblem(input, !!this.eventRepeatId);
    if (problem) {
      await CoreDomUtils.showErrorModal(problem, true);
      return;
    }

    const result = await this.editor.save();
    if (result) {
      this.returnToList(Number(this.editor.id()));
    }
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  private send(
    id: number,
    input: AddonCalendarEventInput,
    base: SiteChangeBase,
  ): Promise<CoreSendResult<AddonCalendarEventRecord> | undefined> {
    const siteId = this.site.id;
    const event = toSubmittedEvent(input, this.eventRepeatId);
    // It is stored before the message shows: somebody may close the page at once.
    const submitting = AddonCalendar.submitEvent(id, event, {
      siteId,
      names: this.chosenNames,
      base: id > 0 ? base : undefined,
      reminders: this.eventId ? undefined : input.reminders.map(({ time }) => time),
    });

    return showSending(
      submitting.then(async (saved) => {
        if (saved.state === 'sent') {
          const count = event.repeats ?? (event.repeateditall ? this.otherEventsCount + 1 : 1);
          await endsSoon(AddonCalendarHelper.refreshAfterChangeEvent(event, count, siteId));
        }
        return saved;
      }),
      // The day may look as before.
      'core.saved',
    );
  }

  private returnToList(savedId: number): void {
    const { NEW_EVENT_EVENT, EDIT_EVENT_EVENT } = AddonCalendarProvider;
    if (this.eventId && this.eventId > 0) {
      CoreEvents.trigger(EDIT_EVENT_EVENT, { eventId: this.eventId }, this.site.id);
    } else {
      const change = { eventId: savedId, oldEventId: this.eventId };
      CoreEvents.trigger(NEW_EVENT_EVENT, change, this.site.id);
    }
    void CoreNavigator.leavePage(this.element);
  }

  /** What the screens call the course, group or category until the site tells. */
  private get chosenNames(): AddonCalendarOfflineNames {
    const { courseid, groupcourseid, groupid, categoryid, eventtype } = this.form.getRawValue();
    const nameOf = (list?: CoreChoice[], id?: number | '') =>
      list?.find((one) => one.id === id)?.name;

    return {
      course: nameOf(this.courses, eventtype === GROUP ? groupcourseid : courseid),
      group: nameOf(this.groups, groupid),
      category: nameOf(this.categories, categoryid),
    };
  }

  // Loading.

  private async fetchData(): Promise<void> {
    const asking = AddonCalendar.getAllowedEventTypes(this.courseId, this.site.id);
    try {
      const types = await unlessSilent(asking, PATIENCE).catch((error) =>
        isNotReached(error) ? OWN_ONLY : Promise.reject(error),
      );
      const options = AddonCalendarHelper.getEventTypeOptions(types);
      if (!options.length) {
        throw new CoreError(Translate.instant('addon.calendar.nopermissiontoupdatecalendar'));
      }
      const { eventtype } = this.form.controls;
      if (!eventtype.value) {
        eventtype.setValue(types.course ? COURSE : options[0].value);
      }
      await this.open();
      this.errorMessage = undefined;
      this.offer(types);
      if (types === OWN_ONLY) {
        void CoreUtils.ignoreErrors(asking.then((late) => this.offer(late)));
      }
    } catch (error) {
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.errorloadingcontent');
    }
  }

  /** Lets people choose from what the site allows. What they have chosen stays. */
  private offer(types: AddonCalendarAllowedTypes): void {
    const options = AddonCalendarHelper.getEventTypeOptions(types);
    const chosen = this.form.controls.eventtype.value as AddonCalendarEventType;
    // An event keeps its type, whatever its author may make now.
    this.eventTypes = options.some(({ value }) => value === chosen)
      ? options
      : [{ name: `addon.calendar.type-${chosen}`, value: chosen }, ...options];
    this.allowed = types;
    void this.fetchChoices();
    void this.showGroups();
  }

  /** People can write meanwhile. */
  protected async fetchChoices(): Promise<void> {
    const { category, course, groups } = this.allowed;
    const { value } = this.form.controls.eventtype;
    this.choicesProblem = undefined;
    try {
      await Promise.all([
        category || value === CATEGORY ? this.fetchCategories() : undefined,
        course || groups || value === COURSE || value === GROUP ? this.fetchCourses() : undefined,
      ]);
    } catch (error) {
      this.choicesProblem =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.errorloadingcontent');
    }
  }

  private async open(): Promise<void> {
    await this.editor.open(CALENDAR_GROUP, this.eventId ? String(this.eventId) : undefined);
    // One that was sent meanwhile has another id now.
    this.eventId &&= Number(this.editor.id());
  }

  /** As the site has it, with what waits for its series. */
  private async readEvent(id: number) {
    if (id < 0) {
      return undefined;
    }
    const { id: siteId } = this.site;
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    const event = await AddonCalendar.getEventById(id, { siteId, readingStrategy });
    if (!event.canedit) {
      throw new CoreError(Translate.instant('addon.calendar.nopermissiontochange'));
    }
    this.formerCourse = event.course;
    this.eventRepeatId = event.repeatid;
    this.otherEventsCount = Math.max(0, (event.eventcount ?? 1) - 1);
    const hasOwnChange = !!(await AddonCalendarOffline.getEvent(id, siteId));
    const unsent = (await AddonCalendar.getUnsentEvents(siteId)).find((one) => one.id === id);
    const input = unsent && !hasOwnChange ? inputOfUnsent(unsent) : inputOfEvent(event);

    return { ...input, timemodified: event.timemodified ?? 0 };
  }

  private async fetchCategories(): Promise<void> {
    const options = { siteId: this.site.id };
    this.categories = toChoices(await CoreCourses.getCategories(0, true, options));
  }

  private async fetchCourses(): Promise<void> {
    const options = { siteId: this.site.id };
    const showsAll = CoreUtils.isTrueOrOne(this.site.getStoredConfig('calendar_adminseesall'));
    const access = showsAll
      ? await CoreUtils.ignoreErrors(
          AddonCalendar.getAccessInformation(this.courseId, this.site.id),
        )
      : undefined;
    const courses = access?.canmanageentries
      ? await CoreCourses.getCoursesByField('', '', options)
      : await CoreCourses.getUserCourses(options);
    const { formerCourse: former } = this;
    const isMissing = former && !courses.some(({ id }) => id === former.id);
    const offered = isMissing ? [former, ...courses] : courses;
    this.courses = toChoices(offered.map(({ id, fullname }) => ({ id, name: fullname })))
      .filter(({ id }) => id !== this.site.getSiteHomeId())
      .sort((a, b) => a.name.toLowerCase().localeCompare(b.name.toLowerCase()));
  }

  private async showGroups(): Promise<void> {
    try {
      await this.loadGroups();
    } catch (error) {
      if (await CoreNavigator.isInSight(this.element)) {
        void CoreDomUtils.showErrorModal(error);
      }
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
      const groups = await this.latestGroups.run(() =>
        CoreGroups.getUserGroupsInCourse(courseId, this.site.id),
      );
      this.groups = toChoices(groups);
      this.courseGroupSet = true;
    } catch (error) {
      if (error instanceof CoreOvertakenError) {
        return;
      }
      this.loadingGroups = false;
      throw error;
    }
    this.loadingGroups = false;
  }

  private async initReminders(): Promise<void> {
    if (!this.remindersEnabled || this.eventId) {
      return;
    }
    this.usualTime = await CoreReminders.getDefaultNotificationTime(this.site.id);
    if (this.usualTime !== CoreRemindersService.DISABLED) {
      this.form.controls.reminders.setValue([{ label: labelOf(this.usualTime, true) }]);
    }
  }

  /** The end moves with the beginning. */
  private followStart(): void {
    const { timestart, timedurationuntil } = this.form.controls;
    let former = timestart.value;
    timestart.valueChanges.subscribe((value) => {
      if (former && value && this.loaded && timedurationuntil.value) {
        timedurationuntil.setValue(moveEnd(timedurationuntil.value, value, former));
      }
      former = value ?? former;
    });
  }

  protected readonly types = { COURSE, GROUP, CATEGORY };
}

function labelOf(time: number, isUsual = false): string {
  const { value, unit } = CoreRemindersService.convertSecondsToValueAndUnit(time);

  return CoreReminders.getUnitValueLabel(value, unit, isUsual);
}
