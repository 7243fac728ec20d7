import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { storedText } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonNotesAddModalResult } from '../add/add-note';
import { AddonNotes, type AddonNotesByType, type AddonNotesNote } from '../notes';
import { AddonNotesOffline } from '../notes-offline';
import { AddonNotesSync, AddonNotesSyncProvider } from '../notes-sync';
import type { AddonNotesPublishState } from '../notes.contract';

interface ShownNotes {
  byType: AddonNotesByType;
  /** Whom they are about, when it is one person. */
  user?: CoreUserProfileRecord;
  /** Whether only unsent notes are there, since the site can't be reached. */
  isIncomplete: boolean;
}

/** The site's own names for the kinds of notes. */
const SITE_STATES = { site: 'site', course: 'public', personal: 'draft' };

/** The notes about everybody in a course, or about one of them. */
@Component({
  selector: 'page-addon-notes-list-page',
  templateUrl: './list-page.html',
  styleUrl: './list-page.scss',
  imports: [
    CoreBackButton,
    CoreComboboxComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreDateDayOrTimePipe,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreFormatTextComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    CoreNotSentComponent,
    CorePageContentComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    CoreWaitingTextPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonNotesListPage {
  courseId = 0;
  readonly userId = CoreNavigator.getRouteNumberParam('userId') || undefined;

  readonly type = signal<AddonNotesPublishState>('course');
  readonly showDelete = signal(false);

  protected readonly content = pageContent({
    read: (options) => this.readNotes(options),
    expire: (siteId) => AddonNotes.invalidateNotes(this.courseId, this.userId, siteId),
    seen: (_, siteId) => this.logView(siteId),
    failureText: 'addon.notes.errorloading',
  });
  protected readonly notes = computed(
    () => this.content.value()?.byType[`${this.type()}notes`] ?? [],
  );
  protected readonly hasOffline = computed(() =>
    this.notes().some(({ offline, deleted }) => offline || deleted),
  );
  protected readonly waits = computed(() =>
    this.notes().some(({ offline, deleted, problem }) => (offline || deleted) && !problem),
  );
  protected readonly problems = computed(() => {
    const problems = this.notes().map(({ problem }) => problem ?? '');

    return [...new Set(problems.filter(Boolean))];
  });
  protected readonly canDeleteNotes = computed(() =>
    this.notes().some((note) => this.canDelete(note)),
  );
  /** Whether somebody has asked to read or to send. */
  protected readonly isBusy = signal(false);

  protected readonly types: AddonNotesPublishState[] = ['site', 'course', 'personal'];
  protected readonly icons = CoreConstants;
  protected readonly isOnline = CoreNetwork.online;
  /** A tab of a course has the header of that course. */
  protected readonly isTab = !!CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!)[
    'isCourseTab'
  ];
  /** Pulling sends first what waits. */
  protected readonly refreshing = {
    isLoading: this.content.isLoading,
    refresh: (refresher?: HTMLIonRefresherElement) => this.refreshNotes(false, refresher),
  };

  private readonly siteId = this.content.siteId;
  private readonly ownId = CoreSites.getCurrentSiteUserId();

  constructor() {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    listen(
      AddonNotesSyncProvider.AUTO_SYNCED,
      ({ courseId, warnings }) => {
        if (courseId === this.courseId) {
          this.showWarnings(warnings);
          void this.content.reread();
        }
      },
      this.siteId,
    );
    void this.syncNotes(false).then((isUpdated) => {
      if (isUpdated) {
        void this.content.reread();
      }
    });
  }

  canDelete({ usermodified, deleted }: AddonNotesNote): boolean {
    return !deleted && (this.type() !== 'personal' || usermodified === this.ownId);
  }

  /** Sends what waits, and reads everything anew. */
  async refreshNotes(showErrors: boolean, refresher?: HTMLIonRefresherElement): Promise<void> {
    this.isBusy.set(true);
    await this.syncNotes(showErrors);
    await this.content.refresh(refresher);
    this.isBusy.set(false);
  }

  protected async syncNow(closeMenu: () => void): Promise<void> {
    await this.refreshNotes(true);
    closeMenu();
  }

  async addNote(): Promise<void> {
    const { courseId, userId } = this;
    this.logChange('core_notes_create_notes', this.logData, '/notes/edit.php', {
      courseid: courseId,
      userid: userId!,
      publishstate: SITE_STATES[this.type()],
    });
    await this.openForm();
  }

  /** For a new note, or to change one that waits to be sent. */
  protected async openForm(note?: AddonNotesNote): Promise<void> {
    const { AddonNotesAddComponent } = await import('../add/add-note');
    const result = await CoreModals.openModal<AddonNotesAddModalResult>({
      component: AddonNotesAddComponent,
      componentProps: {
        courseId: this.courseId,
        userId: note?.userid ?? this.userId,
        type: this.type(),
        unsentId: note?.unsentId,
      },
    });
    if (result) {
      this.type.set(result.type);
    }
    if (result?.sent) {
      await this.content.refresh();
    }
  }

  async deleteNote(note: AddonNotesNote): Promise<void> {
    const { id } = note;
    if (id) {
      const data = { id, category: 'notes' };
      this.logChange('core_notes_delete_notes', data, '/notes/delete.php', { id });
    }
    const isSure = CoreDomUtils.showDeleteConfirm('addon.notes.deleteconfirm');
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return;
    }
    try {
      const isDeleted = await AddonNotes.deleteNote(note, this.courseId, this.siteId);
      this.showDelete.set(false);
      void CoreToasts.show({
        message: isDeleted ? 'addon.notes.eventnotedeleted' : storedText(),
        translateMessage: true,
        duration: ToastDuration.LONG,
      });
      await this.content.refresh();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Delete note failed.');
    }
  }

  async undoDeleteNote({ id }: AddonNotesNote): Promise<void> {
    await AddonNotesOffline.undoDeleteNote(id!, this.siteId);
    await this.content.reread();
  }

  private async readNotes(options: CorePageReadOptions): Promise<ShownNotes> {
    const { courseId, userId, siteId } = this;
    const { byType, isIncomplete } = await this.readByType(options);
    for (const [type, notes] of Object.entries(byType)) {
      await AddonNotes.setOfflineDeletedNotes(notes, courseId, siteId);
      byType[type as keyof AddonNotesByType] = userId
        ? notes
        : await AddonNotes.getNotesUserData(notes, courseId, siteId);
    }
    const user = userId
      ? await CoreUtils.ignoreErrors(CoreUser.getProfile(userId, courseId, true, siteId))
      : undefined;

    return { byType, user, isIncomplete };
  }

  /** Without the site, what somebody has just written is there all the same. */
  private async readByType(
    options: CorePageReadOptions,
  ): Promise<Pick<ShownNotes, 'byType' | 'isIncomplete'>> {
    const { courseId, userId, siteId } = this;
    try {
      return { byType: await AddonNotes.getNotes(courseId, userId, options), isIncomplete: false };
    } catch (error) {
      const byType = await AddonNotes.getUnsentNotes(courseId, userId, siteId);
      const hasUnsent = Object.values(byType).some(({ length }) => length);
      if (this.content.value() || !hasUnsent || CoreUtils.isWebServiceError(error)) {
        throw error;
      }

      return { byType, isIncomplete: true };
    }
  }

  /** Answers whether the site has got something. */
  private async syncNotes(showErrors: boolean): Promise<boolean> {
    try {
      const { updated, warnings } = await AddonNotesSync.syncNotes(
        this.courseId,
        this.siteId,
        showErrors,
      );
      this.showWarnings(warnings);

      return updated;
    } catch (error) {
      if (showErrors) {
        void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      }

      return false;
    }
  }

  private showWarnings(warnings: string[]): void {
    const message = CoreText.buildMessage(warnings);
    if (message) {
      void CoreDomUtils.showAlert(undefined, message);
    }
  }

  private get logData() {
    return { courseid: this.courseId, userid: this.userId ?? 0, category: 'notes' };
  }

  private async logView(siteId: string): Promise<void> {
    const { courseId, userId } = this;
    await CoreUtils.ignoreErrors(AddonNotes.logView(courseId, userId, siteId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_notes_view_notes',
      name: Translate.instant('addon.notes.notes'),
      data: this.logData,
      url: CoreUrl.addParamsToUrl('/notes/index.php', {
        user: userId,
        course: courseId === CoreSites.getCurrentSiteHomeId() ? undefined : courseId,
      }),
    });
  }

  private logChange(
    ws: string,
    data: Record<string, string | number>,
    path: string,
    params: Record<string, string | number>,
  ): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: Translate.instant('addon.notes.notes'),
      data,
      url: CoreUrl.addParamsToUrl(path, params),
    });
  }
}
