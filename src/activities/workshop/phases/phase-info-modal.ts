import { booleanAttribute, ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreLinkDirective } from '@/ui/link/link';
import { linkOf } from '../index/view';
import type { AddonModWorkshopPhase, AddonModWorkshopTask } from '../workshop.contract';
import { AddonModWorkshopTaskComponent } from './task';

/** All phases of a workshop, with what the person has to do in each. Answers true when they want to write their submission. */
@Component({
  selector: 'addon-mod-workshop-phase-info-modal',
  templateUrl: './phase-info-modal.html',
  styleUrl: './phase-info-modal.scss',
  imports: [
    AddonModWorkshopTaskComponent,
    CoreLinkDirective,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'ion-page' },
})
export class AddonModWorkshopPhaseInfoModalComponent implements OnInit {
  @Input({ required: true }) phases!: AddonModWorkshopPhase[];
  /** The code of the phase in which the workshop is. */
  @Input({ required: true }) workshopPhase!: number;
  @Input({ transform: booleanAttribute }) showSubmit = false;
  /** The workshop's page on the site. */
  @Input() externalUrl?: string;

  protected shown: (AddonModWorkshopPhase & {
    isCurrent: boolean;
    switchUrl: string;
    switchText: string;
  })[] = [];

  ngOnInit(): void {
    this.shown = this.phases.map((phase) => ({
      ...phase,
      isCurrent: phase.code === this.workshopPhase,
      switchUrl: phase.actions.find(({ type, url }) => type === 'switchphase' && url)?.url ?? '',
      switchText: `switchphase${phase.code}`,
      tasks: phase.tasks.map((task) => ({ ...task, link: linkOf(task, this.externalUrl) })),
    }));
  }

  protected async closeModal(): Promise<void> {
    await UiModals.dismiss();
  }

  protected async runTask({ code, link }: AddonModWorkshopTask): Promise<void> {
    if (code === 'submit') {
      await UiModals.dismiss(true);
    } else if (link) {
      await CoreSites.getRequiredCurrentSite().openInBrowser(link);
    }
  }
}
