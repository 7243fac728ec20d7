import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonModWorkshopTaskComponent } from '../phases/task';
import { readWorkshop, type ShownWorkshop } from '../shown-workshop';
import type { AddonModWorkshopTask } from '../workshop.contract';
import { ADDON_MOD_WORKSHOP_PAGE_NAME } from '../workshop-service';
import { AddonModWorkshopSync } from '../workshop-sync';
import { AddonModWorkshopParticipantsComponent } from './participants';
import { viewOf } from './view';

interface Content {
  workshop: ShownWorkshop;
  groupInfo?: CoreGroupInfo;
}

/** A workshop: where it stands, and what the person has to do now. */
@Component({
  selector: 'addon-mod-workshop-index',
  templateUrl: './workshop-index.html',
  styleUrl: './workshop-index.scss',
  imports: [
    AddonModWorkshopParticipantsComponent,
    AddonModWorkshopTaskComponent,
    CoreCourseActivityComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModWorkshopIndexComponent extends CoreCourseActivityComponentBase<Content> {
  readonly syncService = AddonModWorkshopSync;

  protected readonly view = computed(() => {
    const { workshop } = this.content() ?? {};

    return workshop && viewOf(workshop, this.module().url);
  });

  protected async open(path: number | string): Promise<void> {
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${this.courseId()}/${this.componentId}/${path}`,
    );
  }

  protected async runTask({ code, link }: AddonModWorkshopTask): Promise<void> {
    const { assigned } = this.view()!;
    const next = assigned.find(({ isAssessed }) => !isAssessed) ?? assigned.at(0);
    if (code === 'submit') {
      await this.openOwn();
    } else if (code === 'assess' && next) {
      await this.open(next.id);
    } else if (link) {
      await CoreSites.getRequiredCurrentSite().openInBrowser(link);
    }
  }

  protected canRun({ code, link }: AddonModWorkshopTask): boolean {
    const { own, canSubmit, assigned } = this.view()!;

    return (
      !!link ||
      (code === 'submit' && (!!own || canSubmit)) ||
      (code === 'assess' && assigned.length > 0)
    );
  }

  protected async showPhases(): Promise<void> {
    const { phase: workshopPhase } = this.content()!.workshop;
    const { phases, own, canSubmit } = this.view()!;
    const { AddonModWorkshopPhaseInfoModalComponent } = await import('../phases/phase-info-modal');
    const wantsToSubmit = await CoreModals.openModal<true>({
      component: AddonModWorkshopPhaseInfoModalComponent,
      componentProps: {
        ...{ phases, workshopPhase },
        showSubmit: !!own || canSubmit,
        externalUrl: this.module().url,
      },
    });
    if (wantsToSubmit) {
      await this.openOwn();
    } else if (phases.some(({ actions }) => actions.length)) {
      // The phase may be another one by now.
      await this.refresh();
    }
  }

  protected async fetchContent(
    _refresh?: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<Content> {
    const { siteId, componentId } = this;
    const workshop = await readWorkshop(componentId, { siteId, readingStrategy });
    const groupInfo = workshop.participants
      ? await CoreUtils.ignoreErrors(CoreGroups.getActivityGroupInfo(componentId, true, siteId))
      : undefined;
    this.dataRetrieved.emit(workshop);

    return { workshop, groupInfo };
  }

  private async openOwn(): Promise<void> {
    const { own, canSubmit } = this.view()!;
    if (own) {
      await this.open(own.id);
    } else if (canSubmit) {
      await this.open('0/edit');
    }
  }
}
