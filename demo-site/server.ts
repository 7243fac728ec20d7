/*
 * Runs two HTTP servers, one for each profile, and on each of them any number of sites that differ
 * by the first part of the path. A request is split into the name of a site and the path inside
 * it, the site is made when its name first comes up, and answerRequest picks who answers. Errors
 * that mean something to the app become pages or a cut connection there; others go up to the
 * server's callback. The features and the kept states are shared by both servers, while each has
 * its own map of sites.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { answerControl } from './core/control-requests.ts';
import { DroppedConnection } from './core/faults.ts';
import { loadFeatures } from './core/features.ts';
import { sendFile } from './core/files.ts';
import { html } from './core/html.ts';
import { allowApps, redirect, sendJson, type SiteRequest } from './core/http.ts';
import { openKeptStates } from './core/keep.ts';
import { sendPage, showPage } from './core/pages.ts';
import { Refusal } from './core/refusal.ts';
import { answerService } from './core/services.ts';
import { mergeSettings, presets, profiles, type ProfileName } from './core/settings.ts';
import { DemoSite, type Mail } from './core/site.ts';
import { languageOf } from './core/text.ts';
import type { Feature } from './feature.ts';

export interface DemoSiteOptions {
  /** Without ports the sites take free ones. */
  port?: number;
  /**
   * Works like port. When both name the same one, say 8100, the current site gets it and the old
   * one moves on to 8101.
   */
  oldPort?: number;
  /** Where the app runs, which gets the answers of sign-ons in the browser. */
  appUrl?: string;
  /** Lets tests on this machine control the sites. */
  test?: boolean;
  /** A file in which everything is kept over restarts. */
  keep?: string;
  /** By how many milliseconds each answer is late. */
  latency?: number;
  /** Gets every e-mail that the sites would send. */
  onMail?: (mail: Mail) => void;
}

export interface DemoSites {
  /** The addresses under which each first part of a path is a site of its own. */
  current: string;
  old: string;
  /**
   * Done when both servers are closed and the state has been saved.
   */
  stop(): Promise<void>;
}

/** Starts the current site and the old one. */
export async function startDemoSites(options: DemoSiteOptions = {}): Promise<DemoSites> {
  const features = await loadFeatures();
  const kept = openKeptStates(options.keep);
  const start = async (profile: ProfileName, port = 0) => {
    const sites = new Map<string, DemoSite>();
    const server = createServer((incoming, response) => {
      // Without this catch an unexpected error would be an unhandled rejection, which ends the
      // Node process. The response may be half sent by now, so it's cut off instead of getting a
      // status.
      void answer(incoming, response).catch((error) => {
        console.error(error);
        response.destroy();
      });
    });
    const address = `http://localhost:${await listen(server, port)}`;
    // Makes a site at the first request for its name. Nothing is awaited between the lookup and
    // the set, so two requests at once still share one site.
    const siteNamed = (name: string) => {
      let site = sites.get(name);
      if (!site) {
        // A name without a preset is fine: it gives a fresh site with the plain profile.
        const preset = mergeSettings(profiles[profile], presets[name] ?? {});
        // Tests ask for plug-ins and the tracker where they want them: the app starts anew to run plug-ins.
        const extras = { plugins: !options.test, hasTracker: !options.test };
        // The order matters: a preset can switch the extras on or off, but the address of the app
        // comes from the options whatever the preset says.
        const settings = { ...extras, ...preset, appUrl: options.appUrl };
        const url = name ? `${address}/${name}` : address;
        site = new DemoSite(url, features, settings, kept.read(profile, name));
        site.onMail = options.onMail;
        sites.set(name, site);
        kept.watch(profile, name, site);
      }
      return site;
    };
    const answer = async (incoming: IncomingMessage, response: ServerResponse) => {
      const { name, request } = splitAddress(incoming, features);
      // Control requests aren't delayed, so tests don't wait for their own set-up.
      if (options.latency && !request.path.startsWith('/_control/')) {
        await setTimeout(options.latency);
      }
      await answerRequest(siteNamed(name), request, response, !!options.test);
      // Also reached after refusals and dropped connections, as answerRequest deals with those
      // itself.
      kept.save();
    };
    return { address, server };
  };

  const current = await start('current', options.port);
  const old = await start('old', options.oldPort);
  return {
    current: current.address,
    old: old.address,
    async stop() {
      // The servers close first, so that no new request comes in after the last save.
      await Promise.all([close(current.server), close(old.server)]);
      kept.saveNow();
    },
  };
}

async function answerRequest(
  site: DemoSite,
  request: SiteRequest,
  response: ServerResponse,
  test: boolean,
): Promise<void> {
  const { incoming, method, path } = request;
  const language = languageOf(incoming.headers['accept-language']);
  // For '/webservice/rest/server.php' the kind is 'webservice'; the part before the first slash is
  // empty.
  const [, kind] = path.split('/');
  try {
    // Comes before the other checks, so that a test can still reach a site that it has made
    // unreachable or put into maintenance.
    if (kind === '_control' && test) {
      return await answerControl(site, request, response);
    }
    if (site.settings.unreachable) {
      throw new DroppedConnection();
    }
    allowApps(response);
    // Answered before the redirect below, because browsers don't follow redirects for a preflight
    // request.
    if (method === 'OPTIONS') {
      response.writeHead(204).end();
    } else if (site.settings.movedTo !== undefined) {
      // The path has lost the name of its site by now: with movedTo 'b', '/a/login/index.php?x=1'
      // leads to '/b/login/index.php?x=1'. Status 308 keeps the method and the body of a POST.
      const target = new URL(`/${site.settings.movedTo}${path}`, site.url);
      target.search = request.query.toString();
      redirect(response, target.href, 308);
    } else if (site.settings.inMaintenance) {
      // Only recorded, not thrown: the catch below would answer with 403 instead of 503.
      const { errorcode, message } = new Refusal('sitemaintenance').record(language);
      if (kind === 'webservice') {
        sendJson(response, { error: { errorcode, message } }, 503);
      } else {
        sendPage(site, response, language, { title: message, body: html`` }, 503);
      }
    } else if (kind === 'webservice') {
      sendJson(response, await answerService(site, request));
    } else if (kind === 'pluginfile' || kind === 'tokenpluginfile') {
      await sendFile(site, request, response);
    } else {
      await showPage(site, request, response);
    }
  } catch (error) {
    if (error instanceof DroppedConnection) {
      // The app gets no status at all, as when the network fails.
      incoming.socket.destroy();
    } else if (error instanceof Refusal) {
      const { message } = error.record(language);
      const status = error.errorcode === 'invalidrecord' ? 404 : 403;
      sendPage(site, response, language, { title: message, body: html`` }, status);
    } else {
      throw error;
    }
  }
}

/** Parts of a site itself; any other first part of a path names a copy. */
const ownPaths = ['', '_control', 'webservice', 'pluginfile', 'tokenpluginfile'];

/**
 * '/demo/login/index.php' gives the name 'demo' and the path '/login/index.php'; '/demo' alone
 * gives '/'. First parts with a dot, such as 'favicon.ico', and those under which a feature has
 * pages belong to the unnamed site, so a copy can't have such a name.
 */
function splitAddress(incoming: IncomingMessage, features: Feature[]) {
  const { pathname, searchParams } = new URL(incoming.url ?? '/', 'http://localhost');
  const [, first] = pathname.split('/');
  const isOwn =
    ownPaths.includes(first) ||
    first.includes('.') ||
    features.some((feature) =>
      Object.keys(feature.pages ?? {}).some((page) => page.startsWith(`/${first}/`)),
    );
  const name = isOwn ? '' : first;
  const path = isOwn ? pathname : pathname.slice(name.length + 1) || '/';
  const request = { incoming, method: incoming.method ?? 'GET', path, query: searchParams };
  return { name, request };
}

/** Listens on this machine only, on the next free port when this one is taken. */
async function listen(server: Server, port: number): Promise<number> {
  for (;;) {
    try {
      await new Promise<void>((resolve, reject) => {
        server.once('error', reject).listen(port, '127.0.0.1', () => resolve());
      });
      // Read back from the server, since port 0 lets the system choose.
      return (server.address() as AddressInfo).port;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') {
        throw error;
      }
      port++;
    }
  }
}

async function close(server: Server): Promise<void> {
  const closed = new Promise((resolve) => server.close(resolve));
  // close() waits for open connections, and kept-alive ones could hold it up for long, so they are
  // ended here.
  server.closeAllConnections();
  await closed;
}
