import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQRScan } from '@/services/device/qr-scan';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { FAQ_QRCODE_IMAGE_HTML, FAQ_URL_IMAGE_HTML, MAKER_WEBSITE_URL } from '../../constants';

interface Question {
  id: number;
  text: string;
  /** May hold markup. */
  answer: string;
}

/** Answers what people ask who can't connect to their site. */
@Component({
  selector: 'core-login-site-help',
  templateUrl: './site-help.html',
  styleUrl: './site-help.scss',
  imports: [
    CoreFormatTextComponent,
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
})
export class CoreLoginSiteHelpComponent {
  readonly questions = makeQuestions();
  /** The id of the open question. */
  openQuestion?: number;

  isOpen(question: Question): boolean {
    return question.id === this.openQuestion;
  }

  toggle(question: Question): void {
    this.openQuestion = this.isOpen(question) ? undefined : question.id;
  }

  close(): void {
    void UiModals.dismiss();
  }
}

function makeQuestions(): Question[] {
  const $link = CoreUrl.buildLink(MAKER_WEBSITE_URL, MAKER_WEBSITE_URL);
  const texts: [question: string, answer: string, params?: object][] = [
    [
      'core.login.faqwhatisurlquestion',
      'core.login.faqwhatisurlanswer',
      { $image: FAQ_URL_IMAGE_HTML },
    ],
    ['core.login.faqcannotfindmysitequestion', 'core.login.faqcannotfindmysiteanswer'],
    ['core.login.faqcantloginquestion', 'core.login.faqcantloginanswer'],
    ['core.login.faqsetupsitequestion', 'core.login.faqsetupsiteanswer', { $link }],
    ['core.login.faqtestappquestion', 'core.login.faqtestappanswer'],
  ];
  if (CoreQRScan.canScanQR()) {
    const $image = FAQ_QRCODE_IMAGE_HTML;
    texts.splice(3, 0, [
      'core.login.faqwhereisqrcode',
      'core.login.faqwhereisqrcodeanswer',
      { $image },
    ]);
  }

  return texts.map(([question, answer, params], index) => ({
    id: index + 1,
    text: Translate.instant(question),
    answer: Translate.instant(answer, { ...params }),
  }));
}
