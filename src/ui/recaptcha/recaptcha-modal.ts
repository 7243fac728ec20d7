import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Input,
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

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreUrl } from '@/services/text/url';
import { currentLocale } from '@/services/util/numbers';

/**
 * The site's own page with the question: services that ask such questions work on pages of their customers only, and
 * their scripts stay out of the app. The page posts `{ captchaAnswer: "..." }`.
 */
@Component({
  selector: 'core-recaptcha-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ 'core.captchaopen' | translate }}</ion-title>
        <ion-buttons slot="end">
          <ion-button (click)="close()" [attr.aria-label]="'core.close' | translate">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <iframe #frame [title]="'core.captchaopen' | translate"></iframe>
    </ion-content>
  `,
  styles: `
    iframe {
      width: 100%;
      height: 100%;
      border: 0;
      background: #fff;
    }
  `,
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
  host: { class: 'ion-page', '(window:message)': 'receive($event)' },
})
export class RecaptchaModalComponent implements AfterViewInit {
  // The kit sets these fields itself, so they can't be signals.
  @Input() siteUrl = '';
  @Input() publicKey = '';

  private readonly frame = viewChild.required<ElementRef<HTMLIFrameElement>>('frame');

  ngAfterViewInit(): void {
    const page = CoreUrl.addParamsToUrl(`${this.siteUrl}/login/captcha.php`, {
      key: this.publicKey,
      lang: currentLocale(),
    });
    if (CoreUrl.isAllowed(page, 'frame')) {
      this.frame().nativeElement.src = page;
    }
  }

  protected receive({ source, origin, data }: MessageEvent): void {
    const isFromSite =
      source === this.frame().nativeElement.contentWindow &&
      origin === new URL(this.siteUrl).origin;
    if (isFromSite && typeof data?.captchaAnswer === 'string') {
      this.close(data.captchaAnswer);
    }
  }

  protected close(answer?: string): void {
    void UiModals.dismiss(answer);
  }
}
