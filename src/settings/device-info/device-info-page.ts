import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreConstants } from '@/services/constants';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLongPressDirective } from '@/ui/directives/long-press';
import { CoreLinkDirective } from '@/ui/link/link';
import { DeveloperLock } from './developer-lock';
import { completeDeviceInfo, readDeviceInfo, readNetworkStatus } from './device-info';

interface Row {
  /** The key of its name, after "core.settings.". */
  name: string;
  /** Those that say nothing aren't shown. */
  lines: (string | undefined)[];
  /** Where the first line leads. */
  link?: string;
  /** Stands after the name. */
  mark?: string;
}

/** Facts about the app and the device, for those who help. Pressing a row copies it. */
@Component({
  selector: 'page-core-app-settings-deviceinfo',
  templateUrl: './device-info-page.html',
  styleUrl: './device-info-page.scss',
  imports: [
    CoreBackButton,
    CoreLinkDirective,
    CoreLongPressDirective,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(click)': 'countTap($event.target)' },
})
export class CoreSettingsDeviceInfoPage implements OnInit {
  rows: Row[] = [];
  readonly developerLock = new DeveloperLock();

  private readonly info = readDeviceInfo();

  constructor() {
    CoreNetwork.onChange()
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        this.info.networkStatus = readNetworkStatus();
        this.showInfo();
      });
  }

  async ngOnInit(): Promise<void> {
    this.showInfo();
    await completeDeviceInfo(this.info);
    this.showInfo();
    await this.developerLock.read();
  }

  /** Whoever knows where to tap gets more. */
  protected countTap(target: EventTarget | null): void {
    if ((target as Element).closest('#compilationinfo')) {
      void this.developerLock.tap();
    }
  }

  gotoDevOptions(): void {
    void CoreNavigator.navigate('dev');
  }

  async copyInfo(): Promise<void> {
    await CoreText.copyToClipboard(JSON.stringify(this.info));
  }

  async copyItemInfo(row: HTMLElement): Promise<void> {
    const text = row.innerText.trim();
    if (text) {
      await CoreText.copyToClipboard(text);
    }
  }

  private showInfo(): void {
    const { info } = this;
    const { compilationTime, currentLanguage, siteUrl, pushId } = info;
    const word = (name: string) => Translate.instant(`core.${name}`);
    // Some sites don't want people to know where they are.
    const shownUrl = siteUrl && this.isInformative(siteUrl) ? siteUrl : undefined;
    const languageName = CoreConstants.CONFIG.languages[currentLanguage ?? ''];
    const rows: Row[] = [
      { name: 'appversion', lines: [`${info.versionName} (${info.versionCode})`] },
      {
        name: 'compilationinfo',
        lines: [
          compilationTime ? CoreTimeUtils.formatDate(compilationTime, 'LLL Z') : '',
          info.lastCommit,
        ],
      },
      {
        name: 'siteinfo',
        lines: siteUrl ? [shownUrl, info.siteVersion, info.siteId] : [],
        link: shownUrl,
        // The configuration has given the address, not the person.
        mark: info.isPrefixedUrl ? ' *' : '',
      },
      { name: 'filesystemroot', lines: [info.fileSystemRoot] },
      { name: 'navigatoruseragent', lines: [info.userAgent] },
      { name: 'navigatorlanguage', lines: [info.browserLanguage] },
      {
        name: 'currentlanguage',
        lines: [currentLanguage && `${languageName} (${currentLanguage})`],
      },
      { name: 'locationhref', lines: [info.locationHref] },
      { name: 'displayformat', lines: [word(info.deviceType)] },
      { name: 'deviceos', lines: [this.systemName] },
      { name: 'screen', lines: [info.screen] },
      { name: 'networkstatus', lines: [word(info.networkStatus)] },
      { name: 'wificonnection', lines: [word(info.wifiConnection)] },
      { name: 'shellversion', lines: [info.shellVersion] },
      { name: 'deviceplatform', lines: [info.platform] },
      { name: 'deviceosversion', lines: [info.osVersion] },
      { name: 'devicemodel', lines: [info.model] },
      { name: 'deviceuuid', lines: [info.uuid] },
      { name: 'pushid', lines: [pushId] },
      {
        name: 'encryptedpushsupported',
        lines: [pushId && word(info.encryptedPushSupported ? 'yes' : 'no')],
      },
      { name: 'localnotifavailable', lines: [word(info.localNotifAvailable)] },
    ];
    this.rows = rows.filter(({ lines }) => lines.some(Boolean));
  }

  private get systemName(): string {
    const names: Record<string, string> = {
      android: 'Android',
      ios: 'iOS',
      unknown: Translate.instant('core.unknown'),
    };

    return names[this.info.deviceOs] ?? this.info.deviceOs;
  }

  private isInformative(siteUrl: string): boolean {
    const site = CoreSites.getCurrentSite() ?? CoreSitesFactory.makeUnauthenticatedSite(siteUrl);

    return site.shouldDisplayInformativeLinks();
  }
}
