import { CoreUrl } from '@/services/text/url';
import { currentLocale } from '@/services/util/numbers';

/** How an entry opens: in the app's own screens where there is one, in a browser inside the app or outside it, or in a frame. */
const TYPES = ['app', 'inappbrowser', 'browser', 'embedded'] as const;

export interface CoreMainMenuCustomItem {
  type: (typeof TYPES)[number];
  url: string;
  /** The text that people see. */
  label: string;
  icon: string;
}

/**
 * Reads the menu entries that administrators have written, one in each line: "Library|https://library.example|browser".
 * A language and an icon may follow: "Perpustakaan|https://library.example|browser|id|fas-book". Lines with the same
 * address say the same in several languages. What can't be opened is left out.
 */
export function readCustomItems(text = ''): CoreMainMenuCustomItem[] {
  const lines = text
    .split('\n')
    .map((line) => line.split('|').map((part) => part.trim()))
    .filter(([label, url, type]) => label && isOpenable(url, type));

  return [...Map.groupBy(lines, ([, url, type]) => `${type} ${url}`).values()].map((versions) => {
    const inLanguage = (wanted: string) =>
      versions.find(([, , , language = '']) => language === wanted);
    const [label, url, type, , icon] = inLanguage(currentLocale()) ?? inLanguage('') ?? versions[0];

    return { label, url, type: type as CoreMainMenuCustomItem['type'], icon: icon || 'fas-link' };
  });
}

function isOpenable(url = '', type = ''): boolean {
  return (
    !!url &&
    TYPES.some((known) => known === type) &&
    CoreUrl.isAllowed(url, type === 'embedded' ? 'frame' : 'link')
  );
}
