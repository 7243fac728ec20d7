/*
 * Shows the app's name and the configured languages, and switches the app to the one that is
 * chosen. The current language is read asynchronously, so it is undefined until that is done.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { CoreLang } from '@/services/lang/lang';

@Component({
  selector: 'page-core-login-start',
  templateUrl: './start-page.html',
  styleUrl: './start-page.scss',
  imports: [IonContent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginStartPage implements OnInit {
  readonly appName = CoreConstants.CONFIG.appname;
  readonly languages = Object.entries(CoreConstants.CONFIG.languages);
  current?: string;

  async ngOnInit(): Promise<void> {
    this.current = await CoreLang.getCurrentLanguage();
  }

  async choose(language: string): Promise<void> {
    await CoreLang.changeCurrentLanguage(language);
    // Set after the change has succeeded; if that fails, the earlier language stays the current
    // one.
    this.current = language;
  }
}
