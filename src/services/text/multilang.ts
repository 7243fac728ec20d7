import { currentLocale } from '@/services/util/numbers';

/**
 * Keeps one language of texts that were written in several: `<span class="multilang" lang="id">Halo</span>
 * <span class="multilang" lang="en">Hello</span>`. That is the app's, or else the first.
 */
export function chooseLanguage(html: string): string {
  if (!html.includes('multilang')) {
    return html;
  }
  const { body } = new DOMParser().parseFromString(html, 'text/html');

  for (const first of body.querySelectorAll<HTMLElement>('.multilang[lang]')) {
    // The versions that follow a former one aren't there any more.
    if (first.isConnected) {
      const nodes = versionsFrom(first);
      const versions = nodes.filter(isVersion);
      const chosen = versions.find(({ lang }) => isCurrent(lang)) ?? first;
      first.before(...chosen.childNodes);
      nodes.forEach((node) => node.remove());
    }
  }

  return body.innerHTML;
}

/** The version, those that follow it, and the blanks between them. */
function versionsFrom(first: HTMLElement): ChildNode[] {
  const nodes: ChildNode[] = [first];
  let last = 0;
  for (let next = first.nextSibling; next && isPart(next); next = next.nextSibling) {
    nodes.push(next);
    if (isVersion(next)) {
      last = nodes.length - 1;
    }
  }

  return nodes.slice(0, last + 1);
}

function isPart(node: Node): boolean {
  return isVersion(node) || !node.textContent!.trim();
}

function isVersion(node: Node): node is HTMLElement {
  return node instanceof HTMLElement && node.matches('.multilang[lang]');
}

/** "en" also stands for "en-GB" and "en_gb". */
function isCurrent(lang: string): boolean {
  const [wanted, current] = [lang, currentLocale()].map(
    (code) => code.toLowerCase().split(/[-_]/)[0],
  );

  return wanted === current;
}
