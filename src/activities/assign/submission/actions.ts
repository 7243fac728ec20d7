import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type {
  AddonModAssignRecord,
  AddonModAssignStatus,
  AddonModAssignSubmission,
} from '../assign.contract';
import { ADDON_MOD_ASSIGN_PAGE_NAME, AddonModAssign } from '../assign-service';
import { AddonModAssignSync, SUBMISSION, type SubmissionWork } from '../assign-sync';
import { AddonModAssignContentComponent } from '../kinds/content';
import { AddonModAssignSubmissionDelegate, isEmpty } from '../kinds/kinds';
import { getPreviousSubmission, replaceNewer, startsClock, type WorkState } from './state';

/** What people can do with their own work: write it, begin anew, take it back and hand it in. */
@Component({
  selector: 'addon-mod-assign-actions',
  templateUrl: './actions.html',
  styleUrl: './actions.scss',
  imports: [
    AddonModAssignContentComponent,
    CoreCollapsibleFooterDirective,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    FormsModule,
    IonButton,
    IonCheckbox,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignActionsComponent {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly status = input.required<AddonModAssignStatus>();
  readonly state = input.required<WorkState>();
  /** Whether people look at their work, and not at its grade. */
  readonly isShown = input(true);

  protected acceptStatement = false;
  private readonly statement = viewChild('statement', { read: ElementRef<HTMLElement> });
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected get submission(): AddonModAssignSubmission | undefined {
    return this.status().lastattempt?.submission;
  }

  /** Whether a first or new attempt can be begun. */
  protected get canBegin(): boolean {
    const isPossible =
      !this.unsupported.length && !(this.lacksStatement && !this.assign().submissiondrafts);

    return this.state().canEdit && isPossible && !this.state().hasWork;
  }

  protected get canHandIn(): boolean {
    return this.state().canSubmit && !this.lacksStatement;
  }

  protected get isReopened(): boolean {
    return !this.state().waiting && this.submission?.status === 'reopened';
  }

  protected get previous(): AddonModAssignSubmission | undefined {
    const previous = getPreviousSubmission(this.status());
    const isFull =
      previous && !isEmpty(AddonModAssignSubmissionDelegate.getContents(previous.plugins));

    return isFull ? previous : undefined;
  }

  protected get isRemoveAvailable(): boolean {
    return CoreSites.getRequiredCurrentSite().wsAvailable('mod_assign_remove_submission');
  }

  protected get unsupported(): string[] {
    return AddonModAssignSubmissionDelegate.getUnsupported(this.assign().submissionplugins);
  }

  /** Whether a statement has to be accepted that the site doesn't send. */
  protected get lacksStatement(): boolean {
    const { requiresubmissionstatement, submissionstatement } = this.assign();

    return requiresubmissionstatement && submissionstatement === undefined;
  }

  protected get asksStatement(): boolean {
    const { requiresubmissionstatement, submissionstatement } = this.assign();

    return requiresubmissionstatement && !!submissionstatement;
  }

  protected get isToBegin(): boolean {
    return startsClock(this.assign(), this.submission);
  }

  protected async goToEdit(): Promise<void> {
    if (this.isToBegin) {
      const $a = CoreTimeHelper.formatTime(this.assign().timelimit);
      const isSure = CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_assign.confirmstart', { $a }),
        undefined,
        Translate.instant('addon.mod_assign.beginassignment'),
      );
      if (!(await CoreUtils.promiseWorks(isSure))) {
        return;
      }
    }
    await this.openEditor();
  }

  /** Begins the new attempt with what the last one held. */
  protected async copyPrevious(): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }
    try {
      const { plugins } = this.previous!;
      const contents = AddonModAssignSubmissionDelegate.getContents(plugins);
      const { files, ...data } = AddonModAssignSubmissionDelegate.toData(plugins, contents);
      const size = plugins
        .flatMap((plugin) => plugin.files ?? [])
        .reduce((sum, { filesize }) => sum + filesize, 0);
      const acceptstatement = this.asksStatement && !this.assign().submissiondrafts;
      if (acceptstatement) {
        // There it counts as handed in at once.
        await this.confirmStatement();
      }
      if (size) {
        await CoreFileUploaderHelper.confirmUploadFile(size, true);
      } else if (!acceptstatement) {
        await CoreDomUtils.showConfirm(
          Translate.instant('addon.mod_assign.confirmcopy'),
          undefined,
          Translate.instant('addon.mod_assign.addnewattempt'),
        );
      }
      if (this.isToBegin) {
        await AddonModAssign.startSubmission(this.assign(), this.siteId);
      }
      const isSaved = await this.save(
        { ...this.newWork(), ...data, acceptstatement },
        files,
        false,
      );
      // Whoever has gone elsewhere meanwhile finds it here.
      if (isSaved && (await CoreNavigator.isInSight(this.element))) {
        await this.openEditor();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  protected async remove(): Promise<void> {
    const question = this.assign().timelimit
      ? 'addon.mod_assign.removesubmissionconfirmwithtimelimit'
      : 'addon.mod_assign.removesubmissionconfirm';
    if (!(await CoreUtils.promiseWorks(CoreDomUtils.showDeleteConfirm(question)))) {
      return;
    }
    const status = this.submission?.status;
    if (status === 'draft' || status === 'submitted') {
      await this.save({ ...this.newWork(), isRemoved: true });
    } else {
      await this.discardUnsent();
    }
  }

  /** Hands the work in, with what still waits on this device. */
  protected async submitForGrading(): Promise<void> {
    if (this.asksStatement && !this.acceptStatement) {
      this.statement()?.nativeElement.scrollIntoView({ block: 'center' });
      void CoreDomUtils.showErrorModal('addon.mod_assign.acceptsubmissionstatement', true);
      return;
    }
    const isSure = CoreDomUtils.showConfirm(
      Translate.instant('addon.mod_assign.confirmsubmission'),
      undefined,
      Translate.instant('addon.mod_assign.submitassignment'),
    );
    if (await CoreUtils.promiseWorks(isSure)) {
      const { data, files } = this.state().waiting ?? { data: this.newWork(), files: [] };
      const acceptstatement = this.acceptStatement || !this.asksStatement;
      await this.save({ ...data, isHandedIn: true, acceptstatement }, files);
    }
  }

  /** Puts what waits on this device in the place of the newer version on the site. */
  protected async keepOwn(): Promise<void> {
    const { data, files } = replaceNewer(this.state());
    await this.save(data, files);
  }

  /** Gives up what waits on this device for the version on the site. */
  protected async keepSites(): Promise<void> {
    const question = CoreDomUtils.showDeleteConfirm('addon.mod_assign.confirmdiscard');
    if (await CoreUtils.promiseWorks(question)) {
      await this.discardUnsent();
    }
  }

  private async discardUnsent(): Promise<void> {
    const entry = this.state().waiting;
    if (entry) {
      await AddonModAssignSync.discard(this.assign().id, { work: SUBMISSION, entry }, this.siteId);
    }
  }

  /** For what can't be done here. */
  protected async openSite(): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    await site.openInBrowserWithAutoLogin(
      `${site.siteUrl}/mod/assign/view.php?id=${this.assign().cmid}&action=editsubmission`,
    );
  }

  private newWork(): SubmissionWork {
    const { timemodified, editid } = this.state().base;

    return {
      timemodified,
      // What was just sent goes on in the same edit.
      editid: editid || crypto.randomUUID(),
      acceptstatement: false,
    };
  }

  private confirmStatement(): Promise<unknown> {
    return CoreDomUtils.showConfirm(
      this.assign().submissionstatement!,
      undefined,
      Translate.instant('addon.mod_assign.acceptstatement'),
    );
  }

  private save(data: SubmissionWork, files = this.state().waiting?.files ?? [], canStore = true) {
    const { id } = this.assign();

    return AddonModAssignSync.save(SUBMISSION, {
      id: String(id),
      instance: id,
      siteId: this.siteId,
      data,
      files: data.isRemoved ? [] : files,
      canStore,
    });
  }

  private async openEditor(): Promise<void> {
    const { course, cmid } = this.assign();
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_ASSIGN_PAGE_NAME}/${course}/${cmid}/edit`);
  }
}
