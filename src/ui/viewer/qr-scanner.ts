import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Input,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQRScan } from '@/services/device/qr-scan';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';

/** The camera's picture while it looks for a QR code. Closes with the text of the code. `CoreQRScan` opens it. */
@Component({
  selector: 'core-viewer-qr-scanner',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ title || ('core.scanqr' | translate) }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <div #picture class="picture"></div>
      <div class="aim" aria-hidden="true"></div>
      <p>{{ 'core.scanqrhint' | translate }}</p>
    </ion-content>
  `,
  styleUrl: './qr-scanner.scss',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { class: 'ion-page' },
})
export class CoreViewerQRScannerComponent implements AfterViewInit, OnDestroy {
  /** Set by the kit, so it can't be a signal. */
  @Input() title?: string;

  private readonly picture = viewChild.required<ElementRef<HTMLElement>>('picture');
  private isClosed = false;

  async ngAfterViewInit(): Promise<void> {
    try {
      const text: unknown = await CoreQRScan.startScanQR(this.picture().nativeElement);
      this.close(typeof text === 'string' ? text.trim() : '');
    } catch (error) {
      // Nothing is shown when somebody has closed the scanner.
      await CoreDomUtils.showErrorModalDefault(error, 'core.scanqrfailed', true);
      this.close();
    }
  }

  ngOnDestroy(): void {
    this.isClosed = true;
    CoreQRScan.stopScanQR();
  }

  /** A scan that is stopped ends too: only the first call may close, or it would take the modal below. */
  protected close(text?: string): void {
    if (!this.isClosed) {
      this.isClosed = true;
      CoreQRScan.stopScanQR();
      void UiModals.dismiss(text);
    }
  }
}
