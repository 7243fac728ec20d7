import { ChangeDetectionStrategy, Component, computed, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { storedText } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreListPage } from '@/ui/list/list-page';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreUnsentNoticesComponent } from '@/ui/not-sent/unsent-notices';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreDateDayOrTimePipe } from '@/ui/pipes/date-day-or-time';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonNotesAddModalResult } from '../add/add-note';
import { AddonNotes, type AddonNotesNote } from '../notes';
import { AddonNotesOffline } from '../notes-offline';
import { AddonNotesSync, AddonNotesSyncProvider } from '../notes-sync';
import type { AddonNotesPublishState } from '../notes.contract';
import { AddonNotesSource } from './notes-source';

/** The site's own names for the kinds of notes. */
const SITE_STATES = { site: 'site', course: 'public', personal: 'draft' };

/** The notes about everybody in a course, or about one of them. */
@Component({
  selector: 'page-addon-notes-list-page',
  templateUrl: './list-page.html',
  styleUrl: './list-page.scss',
  imports: [
    CoreComboboxComponent,
    CoreDateDayOrTimePipe,
    CoreFabComponent,
    CoreFormatTextComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNotSentComponent,
    CorePageHeaderComponent,
    CoreRefreshMenuComponent,
    CoreUnsentNoticesComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonContent,
    IonFabButton,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonNotesListPage extends CoreListPage<AddonNotesNote, AddonNotesSource> {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  readonly userId = CoreNavigator.getRouteNumberParam('userId') || undefined;

  readonly showDelete = signal(false);

  protected readonly unsent = computed(() =>
    this.list.items.filter(({ offline, deleted }) => offline || deleted),
  );
  protected readonly canDeleteNotes = computed(() =>
    this.list.items.some((note) => this.canDelete(note)),
  );

  protected readonly types: AddonNotesPublishState[] = ['site', 'course', 'personal'];
  /** A tab of a course has the header of that course. */
  protected readonly isTab = !!CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!)[
    'isCourseTab'
  ];

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly ownId = CoreSites.getCurrentSiteUserId();

  constructor() {
    super();
    listen(PROFILES_RENEWED, () => this.loadAgain(), this.siteId);
    listen(
      AddonNotesSyncProvider.AUTO_SYNCED,
      ({ courseId, warnings }) => {
        if (courseId === this.courseId) {
          this.showWarnings(warnings);
          void this.loadAgain();
        }
      },
      this.siteId,
    );
  }

  override async ngOnInit(): Promise<void> {
    try {
      CoreNavigator.getRequiredRouteNumberParam('courseId');
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }
    void this.syncNotes(false).then(async (isUpdated) => {
      if (isUpdated) {
        await this.loadAgain();
      }
    });
    await super.ngOnInit();
  }

  protected get type(): AddonNotesPublishState {
    return this.source.choice.type;
  }

  protected getSource(): AddonNotesSource {
    return CoreItemsSourcesTracker.getOrCreateSource(AddonNotesSource, [
      this.courseId,
      this.userId,
    ]);
  }

  canDelete({ usermodified, deleted }: AddonNotesNote): boolean {
    return !deleted && (this.type !== 'personal' || usermodified === this.ownId);
  }

  /** Sends what waits, and reads everything anew. */
  readonly refreshNotes = async (
    showErrors: boolean,
    refresher?: HTMLIonRefresherElement,
  ): Promise<void> => {
    await this.syncNotes(showErrors);
    await super.doRefresh(refresher);
  };

  override async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.refreshNotes(false, refresher);
  }

  async addNote(): Promise<void> {
    const { courseId, userId } = this;
    this.logChange('core_notes_create_notes', this.logData, '/notes/edit.php', {
      courseid: courseId,
      userid: userId!,
      publishstate: SITE_STATES[this.type],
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
        type: this.type,
        unsentId: note?.unsentId,
      },
    });
    if (result) {
      await this.list.choose({ type: result.type });
    }
    if (result?.sent) {
      await this.refresh();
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
      await this.refresh();
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.notes.errordelete', true);
    }
  }

  async undoDeleteNote({ id }: AddonNotesNote): Promise<void> {
    await AddonNotesOffline.undoDeleteNote(id!, this.siteId);
    await this.loadAgain();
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

  protected override async logView(): Promise<void> {
    const { courseId, userId, siteId } = this;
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
