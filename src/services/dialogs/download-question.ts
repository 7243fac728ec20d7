import { CoreNetwork } from '@/platform/network';
import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';

const MEGABYTE = 1024 * 1024;
/** About what a course page with pictures weighs. */
const LARGE_ON_MOBILE_DATA = 2 * MEGABYTE;
/** Takes minutes also on a good connection, and much of a phone's storage. */
const LARGE_ON_WIFI = 100 * MEGABYTE;

/** What to ask before a download, or nothing when it may simply start. */
export function questionAboutDownload(download: {
  size: number;
  total: boolean;
}): string | undefined {
  const { size, total } = download;
  const isLimited = CoreNetwork.isNetworkAccessLimited();
  const isKnown = size > 0 || total;
  if (isKnown ? size < (isLimited ? LARGE_ON_MOBILE_DATA : LARGE_ON_WIFI) : !isLimited) {
    return undefined;
  }

  const parts = [
    isKnown
      ? Translate.instant(total ? 'core.downloadsize' : 'core.downloadsizeatleast', {
          $a: CoreText.bytesToSize(size, 0),
        })
      : Translate.instant('core.downloadsizeunknown'),
    isLimited && Translate.instant('core.downloadusesmobiledata'),
  ];

  return parts.filter(Boolean).join(' ');
}
