import { CoreNativePlugins } from '@/platform/native-plugins';
import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { CoreLoginHelper } from '@/login/login-helper';
import { CoreConstants } from '@/services/constants';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreFile } from '@/services/files/file';
import { CoreLang } from '@/services/lang/lang';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** What helps others to help: the app, the device, the connection and the site. In the order in which it is copied. */
export interface CoreDeviceInfoRecord {
  versionName: string;
  versionCode: number;
  compilationTime: number;
  lastCommit: string;
  networkStatus: 'online' | 'offline';
  wifiConnection: 'yes' | 'no';
  localNotifAvailable: 'yes' | 'no';
  pushId?: string;
  deviceType: 'phone' | 'tablet' | 'browser';
  locationHref: string;
  screen: string;
  deviceOs: string;
  userAgent: string;
  browserLanguage: string;
  shellVersion?: string;
  platform?: string;
  osVersion?: string;
  model?: string;
  uuid?: string;
  siteId?: string;
  siteVersion?: string;
  currentLanguage?: string;
  siteUrl?: string;
  isPrefixedUrl?: boolean;
  fileSystemRoot?: string;
  encryptedPushSupported?: boolean;
}

const toWord = (value: boolean) => (value ? 'yes' : 'no');

/** What is known at once. */
export function readDeviceInfo(): CoreDeviceInfoRecord {
  const { CONFIG, BUILD } = CoreConstants;
  const { userAgent, language } = navigator;
  const { href } = window.location;
  const site = CoreSites.getCurrentSite();

  return {
    versionName: CONFIG.versionname,
    versionCode: CONFIG.versioncode,
    compilationTime: BUILD.compilationTime ?? 0,
    lastCommit: BUILD.lastCommitHash ?? '',
    networkStatus: readNetworkStatus(),
    wifiConnection: toWord(CoreNetwork.isWifi()),
    localNotifAvailable: toWord(CoreLocalNotifications.isPluginAvailable()),
    pushId: CorePushNotifications.getPushId(),
    deviceType: !CorePlatform.isMobile()
      ? 'browser'
      : CorePlatform.is('tablet')
        ? 'tablet'
        : 'phone',
    locationHref: href.replace(/(?<=.)#.*/s, ''),
    screen: `${innerWidth}x${innerHeight} (${screen.width}x${screen.height})`,
    deviceOs: readSystem(userAgent),
    userAgent,
    browserLanguage: language,
    ...CoreNativePlugins.plugin('device'),
    siteId: site?.getId(),
    siteVersion: site?.getInfo()?.release,
  };
}

/** Adds what has to be asked for, as far as there is an answer. */
export async function completeDeviceInfo(info: CoreDeviceInfoRecord): Promise<void> {
  info.currentLanguage = await CoreLang.getCurrentLanguage();

  const available = await CoreLoginHelper.getAvailableSites();
  const onlySite = available.length === 1 ? available[0].url : undefined;
  info.siteUrl = CoreSites.getCurrentSite()?.getURL() ?? onlySite;
  info.isPrefixedUrl = available.length > 0;

  if (CoreFile.isAvailable()) {
    info.fileSystemRoot = await CoreFile.getBasePath();
  }
  info.encryptedPushSupported =
    !!info.pushId && !!(await CoreUtils.ignoreErrors(CorePushNotifications.getPublicKey()));
}

export const readNetworkStatus = () => (CoreNetwork.isOnline() ? 'online' : 'offline');

function readSystem(userAgent: string): string {
  if (CorePlatform.isAndroid()) {
    return 'android';
  }

  return CorePlatform.isIOS() ? 'ios' : (/\((.*?)\)/.exec(userAgent)?.[1] ?? 'unknown');
}
