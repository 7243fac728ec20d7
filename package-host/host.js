// Shows one package of the app: web pages that belong together, with their scripts and storage. The app hands over the
// package's files; this page's worker asks for them as the pages need them. Nothing here knows an account.

const app = window.opener ?? window.parent;
const appOrigin = document.querySelector('meta[name=app]').content;
const workers = navigator.serviceWorker;
/** Where the worker serves the files of this page. */
let folder;
let files = new Map();

// Pages look for their frames upwards. This is where they stop: the app is out of their reach.
window.parent = window;

window.addEventListener('message', ({ source, origin, data }) => {
  if (source === app && origin === appOrigin && data.files instanceof Map) {
    ({ files } = data);
    const frame = document.createElement('iframe');
    frame.allowFullscreen = true;
    frame.src = folder + data.start.split('/').map(encodeURIComponent).join('/');
    document.body.replaceChildren(frame);
  }
});

workers.addEventListener('message', ({ data, ports: [port] }) => {
  if (port) {
    port.postMessage(files.get(data.path));
  } else {
    folder = data.folder;
    app.postMessage({ ready: true }, appOrigin);
  }
});
workers.startMessages();

workers
  .register('sw.js', { updateViaCache: 'none' })
  .then(() => workers.ready)
  .then(({ active }) => active.postMessage('hello'))
  .catch(() => app.postMessage({ refused: true }, appOrigin));
