import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';

import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreModals } from '@/services/dialogs/modals';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreChartComponent } from '@/ui/chart/chart';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreIframeComponent } from '@/ui/iframe/iframe';
import { CoreRefreshButtonModalComponent } from '@/ui/refresh-button/refresh-button-modal';
import { CoreSafeTemplateComponent } from '@/ui/safe-template/safe-template';
import { CoreSitePickerComponent } from '@/ui/site-picker/site-picker';
import { CoreSpacerComponent } from '@/ui/spacer/spacer';
import { CoreStyleComponent } from '@/ui/style/style';
import { CoreBSTooltipComponent } from '@/ui/tooltip/tooltip';
import { COURSE_PAGE } from './texts-content';

@Component({
  selector: 'gallery-rating',
  template: '<button type="button" (click)="rate()">Rated {{ stars }} of 5</button>',
  styles: 'button { min-height: var(--target); padding-inline: var(--space-3); }',
  changeDetection: ChangeDetectionStrategy.Eager,
})
class GalleryRatingComponent {
  @Input() stars = 0;

  rate(): void {
    this.stars = (this.stars % 5) + 1;
  }
}

/** Pages, charts and templates of a site, and what opens above the page. */
@Component({
  selector: 'gallery-viewers',
  templateUrl: './viewers.html',
  styleUrl: './viewers.scss',
  imports: [
    CoreChartComponent,
    CoreDynamicComponent,
    CoreFabComponent,
    CoreIframeComponent,
    CoreSafeTemplateComponent,
    CoreSitePickerComponent,
    CoreSpacerComponent,
    CoreStyleComponent,
    IonButton,
    IonFabButton,
    IonIcon,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryViewersComponent {
  readonly answers = [14, 9, 3, 1];
  readonly options = [
    'The harbour',
    'The museum of the national awakening',
    'The market',
    'No trip',
  ];
  readonly rating = GalleryRatingComponent;
  readonly ratingData = { stars: 2 };

  scanned = '';
  readonly page = 'https://school.example/library';
  readonly template = `
    <table><tr><th>Title</th><td class="title">[[Title]]</td></tr>
    <tr><th>Rating</th><td>[[Rating]]</td></tr></table>
    <a href="https://school.example/books?name=[[Title]]">More</a><img alt="" src="x" onerror="harm = 1">`;
  /** The last rule leaves a bracket open. Read again in another order, the quoted text would be one, too. */
  readonly css = `.title { font-weight: bold } } h2 { display: none }
    i { --a: ") } } h2 { display: none } i { i { " !important; --b: url(`;
  readonly parts = {
    '[[Title]]': 'Laut <b>Bercerita</b> [[Rating]]',
    '[[Rating]]': { component: GalleryRatingComponent, data: { stars: 4 } },
  };

  async viewText(): Promise<void> {
    await CoreContentViewer.viewText('Instructions', COURSE_PAGE, { displayCopyButton: true });
  }

  async showTooltip(event: Event): Promise<void> {
    await CorePopovers.open({
      component: CoreBSTooltipComponent,
      componentProps: { content: 'A tree that grows in <em>salt water</em>', html: true },
      event,
    });
  }

  async scan(): Promise<void> {
    this.scanned = (await CoreQRScan.scanQR()) ?? 'Nothing scanned';
  }

  async offerRefresh(): Promise<void> {
    await CoreModals.openModal({
      component: CoreRefreshButtonModalComponent,
      cssClass: 'core-modal-transparent-no-filter',
    });
  }
}
