import { CoreConstants } from '@/services/constants';
import { CoreFile } from '@/services/files/file';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreWait } from '@/services/util/wait';

/** How long the host may take until it is ready. */
export const LONGEST_START = 20_000;

/** The address of the page that shows packages, on an origin of their own; nothing when there is none. */
export function getPackageHostUrl(): string | undefined {
  return CoreConstants.CONFIG.packageHost?.url;
}

/** Whether the host's page is what has sent a message, from its frame. */
export function isFromHost({ source, origin }: MessageEvent, frame?: HTMLIFrameElement | null) {
  const host = getPackageHostUrl();

  return !!host && !!frame && source === frame.contentWindow && origin === new URL(host).origin;
}

/** The downloaded files of a package, by their paths in it. Nothing is read before it is used. */
export async function readPackage(siteId: string, packageUrl: string): Promise<Map<string, File>> {
  const url = await CoreFilepool.getPackageDirUrlByUrl(siteId, packageUrl);
  const folder = CoreFile.removeBasePath(url);
  const paths = await CoreFile.findFiles(folder);
  const files = await Promise.all(
    paths.map((fullPath) => CoreFile.readFile({ name: '', fullPath })),
  );

  return new Map(paths.map((path, index) => [path.slice(folder.length + 1), files[index]]));
}

/** Has the browser keep the host's page, so that the first package also opens without a connection. */
export async function preparePackageHost(): Promise<void> {
  const url = getPackageHostUrl();
  if (!url) {
    return;
  }
  await navigator.serviceWorker?.ready;
  const frame = document.createElement('iframe');
  frame.hidden = true;
  frame.src = url;
  const isReady = new Promise<void>((resolve) => {
    const listen = (event: MessageEvent) => {
      if (isFromHost(event, frame)) {
        removeEventListener('message', listen);
        resolve();
      }
    };
    addEventListener('message', listen);
  });
  document.body.append(frame);
  await Promise.race([isReady, CoreWait.wait(LONGEST_START)]);
  frame.remove();
}
