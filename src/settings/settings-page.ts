/*
 * Shows the configured languages and changes the app to the one that is chosen. The languages are
 * there as soon as the page is created, while the current one is fetched afterwards and stays
 * undefined until it arrives.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { CoreLang } from '@/services/lang/lang';
import { CoreBackButton } from '@/ui/back-button/back-button';

/** The settings of the app, which need no account. */
@Component({
  selector: 'page-core-settings',
  templateUrl: './settings-page.html',
  styleUrl: './settings-page.scss',
  imports: [
    CoreBackButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonItem,
    IonList,
    IonListHeader,
    IonRadio,
    IonRadioGroup,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsPage implements OnInit {
  /**
   * Pairs of key and value, read once: a later change of the configuration doesn't reach an open
   * page.
   */
  readonly languages = Object.entries(CoreConstants.CONFIG.languages);
  current?: string;

  async ngOnInit(): Promise<void> {
    this.current = await CoreLang.getCurrentLanguage();
  }

  async choose(language: string): Promise<void> {
    // Awaited before the field changes: if this fails, `current` keeps the former language.
    await CoreLang.changeCurrentLanguage(language);
    this.current = language;
  }
}
