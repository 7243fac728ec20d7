import { randomUUID } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import type { Call, OpenCall } from '../feature.ts';
import { meet } from './faults.ts';
import { sendContent, type FileAnswer } from './files.ts';
import { html, Html } from './html.ts';
import { readForm, redirect, type SiteRequest } from './http.ts';
import { endBrowserSession, personInBrowser, SESSION_COOKIE } from './login.ts';
import type { Person } from './people.ts';
import { refuse } from './refusal.ts';
import { issueSecret } from './secrets.ts';
import type { DemoSite } from './site.ts';
import { languageOf, say, type Language, type Text } from './text.ts';

/** Somebody opens a page of the site in a browser. */
export interface Visit<Data = unknown> extends OpenCall<Data> {
  /** Who is signed in here. Set it to sign somebody in, or clear it. */
  user?: Person;
  /** The page's path in the site, with its query. */
  address: string;
  query: URLSearchParams;
  /** What a form has sent. */
  form?: FormData;
  /** What stands behind the page's own path. */
  rest: string;
}

interface WrittenPage {
  title: Text;
  body: Html;
  /** What it does. Other scripts don't run. */
  script?: string;
}

/** What the browser gets. A redirect leads to a path of the site. */
export type Page = WrittenPage | { redirect: string } | { file: FileAnswer };

export async function showPage(
  site: DemoSite,
  request: SiteRequest,
  response: ServerResponse,
): Promise<void> {
  await meet(site.faults.take('page'));
  const { incoming } = request;
  const [, path, rest] = request.path.match(/^(.*?\.php|.*)(.*)$/)!;
  const feature = site.features.find((entry) => Object.hasOwn(entry.pages ?? {}, path));
  if (!feature) {
    refuse('invalidrecord');
  }
  const visitor = personInBrowser(site, request);
  const language = languageOf(incoming.headers['accept-language']);
  const visit: Visit = {
    ...site.call(feature, language),
    user: visitor?.status === 'active' ? visitor : undefined,
    address: request.query.size ? `${request.path}?${request.query}` : request.path,
    query: request.query,
    form: request.method === 'POST' ? await readForm(incoming) : undefined,
    rest,
  };
  const page = await feature.pages![path](visit);
  if (visit.user?.id !== personInBrowser(site, request)?.id) {
    endBrowserSession(site, request);
    const secret = visit.user && issueSecret(site, { kind: 'browser', userid: visit.user.id });
    const place = `Path=${new URL(site.url).pathname}; HttpOnly; SameSite=Lax`;
    response.setHeader(
      'Set-Cookie',
      secret ? `${SESSION_COOKIE}=${secret}; ${place}` : `${SESSION_COOKIE}=; Max-Age=0; ${place}`,
    );
  }
  if ('redirect' in page) {
    redirect(response, site.url + page.redirect);
  } else if ('file' in page) {
    sendContent(request, response, page.file ?? refuse('invalidrecord'));
  } else {
    sendPage(site, response, language, page);
  }
}

/** Leads people who aren't signed in to the login page, and back afterwards. */
export function signedIn<Data>(show: (visit: Visit<Data> & Call<Data>) => Page | Promise<Page>) {
  return (visit: Visit<Data>): Page | Promise<Page> => {
    if (visit.user) {
      return show(visit as Visit<Data> & Call<Data>);
    }
    return {
      redirect: `/login/index.php?${new URLSearchParams({ urltogo: visit.site.url + visit.address })}`,
    };
  };
}

/** The path in the site that an address leads to; the front page for any address elsewhere. */
export function pathInside(site: DemoSite, address: string | null): string {
  const url = URL.parse(address ?? '', `${site.url}/`)?.href ?? '';
  return url.startsWith(`${site.url}/`) ? url.slice(site.url.length) : '/';
}

export function sendPage(
  site: DemoSite,
  response: ServerResponse,
  language: Language,
  page: WrittenPage,
  status = 200,
): void {
  const nonce = randomUUID();
  const name = say(site.settings.name, language);
  const title = say(page.title, language);
  const { text } = html`<!doctype html>
    <html lang="${language}">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title} · ${name}</title>
        <style>
          body {
            font: 1rem/1.6 system-ui;
            color: #1f2a2e;
            max-width: 40rem;
            margin: 0 auto;
            padding: 1.5rem;
          }
          header a {
            color: #0b6b5d;
            font-weight: 600;
            text-decoration: none;
          }
          label,
          input,
          select,
          textarea {
            display: block;
          }
          input:not([type='checkbox']),
          select,
          textarea {
            font: inherit;
            padding: 0.5rem;
            width: 100%;
            box-sizing: border-box;
            margin-bottom: 1rem;
          }
          button,
          .button {
            display: inline-block;
            font: inherit;
            color: #fff;
            background: #0b6b5d;
            border: 0;
            border-radius: 0.5rem;
            padding: 0.6rem 1.2rem;
            text-decoration: none;
          }
          [role='alert'] {
            color: #a32020;
          }
        </style>
      </head>
      <body>
        <header><a href="${site.url}/">${name}</a></header>
        <main>
          <h1>${title}</h1>
          ${page.body}
        </main>
        ${
          page.script &&
          html`<script nonce="${nonce}">
            ${new Html(page.script)};
          </script>`
        }
      </body>
    </html>`;
  response.writeHead(status, {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    'Referrer-Policy': 'same-origin',
    'Content-Security-Policy': `script-src ${page.script ? `'nonce-${nonce}'` : "'none'"}; object-src 'none'; base-uri 'none'`,
  });
  response.end(text);
}
