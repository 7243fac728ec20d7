import { html, Html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import type { Person } from '../core/people.ts';
import type { DemoSite } from '../core/site.ts';
import { printPages } from '../media/documents.ts';
import { versions } from './versions.ts';

/** Who has one policy at an address in place of the several ones. */
const ADDRESSES: Partial<Record<string, string>> = {
  rulespage: '/policies/rules.php',
  rulespdf: '/policies/rules.php/rules.pdf',
};

/** The settings that tell somebody so. */
export function policyConfig(site: DemoSite, { username }: Person): Record<string, string> {
  const path = ADDRESSES[username];

  return path ? { sitepolicyhandler: '', sitepolicy: site.url + path } : {};
}

/** All that everybody has to agree to as one document: a page, or a PDF. */
export function showRules({ rest, say }: Visit): Page {
  const rules = versions.filter(({ isOld, optional }) => !isOld && !optional);
  if (rest) {
    const pages = rules.map(
      ({ name, summary }) => `${say(name)}\n${say(summary).replace(/<[^<>]*>/g, '')}`,
    );
    return { file: { filename: 'rules.pdf', content: printPages(pages) } };
  }

  return {
    title: { en: 'Rules of the school', id: 'Aturan sekolah' },
    body: html`${rules.map(
      ({ name, summary, content }) =>
        html`<h2>${say(name)}</h2>
          ${new Html(say(summary) + say(content))}`,
    )}`,
  };
}
