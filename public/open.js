// The way into the app from outside: `open.html#<address of the app's own scheme>`. Browsers let web apps have no such
// addresses of their own, so the pages of sites lead here. The address may hold what signs somebody in. It stands behind
// the "#", which no server gets to see, and leaves the history at once.

/** Whoever has the app open holds this lock. */
const DATABASES_LOCK = 'databases';
/** How long that tab may take to answer, in milliseconds. It may be starting; on phones it may be asleep. */
const LONGEST_ANSWER = 4000;

// A page that holds this one in a frame could open something in the app without a tap.
if (top === window) {
  const given = location.hash.slice(1);
  history.replaceState(null, '', location.pathname);
  handOver(decode(given));
}

/** Browsers encode the whole address when it comes by a "web+" scheme. This also decodes one that was cut in a letter. */
function decode(text) {
  return /^[\w+.%-]+%3A/i.test(text)
    ? new URLSearchParams(`all=${text.replace(/[+&]/g, encodeURIComponent)}`).get('all')
    : text;
}

/** Gives the address to the app that is open, since only one tab has the databases. If none answers, the app starts here. */
async function handOver(address) {
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  if (!held.some(({ name }) => name === DATABASES_LOCK)) {
    return startHere(address);
  }

  const id = crypto.randomUUID();
  const bus = new BroadcastChannel('ways-in');
  const search = setInterval(() => bus.postMessage({ search: id }), 100);
  const timer = setTimeout(() => {
    clearInterval(search);
    bus.close();
    startHere(address);
  }, LONGEST_ANSWER);

  // The address goes only to a tab that is awake. Else it could be opened twice.
  bus.onmessage = ({ data }) => {
    if (data.hereFor === id) {
      clearInterval(search);
      clearTimeout(timer);
      bus.postMessage({ to: data.tab, address });
      bus.close();
      showEnd();
    }
  };
}

function startHere(address) {
  sessionStorage.setItem('way-in', address);
  location.replace('./');
}

function showEnd() {
  const language = navigator.language.startsWith('en') ? 'en' : 'id';
  document.documentElement.lang = language;
  document.querySelectorAll('p').forEach((text) => (text.hidden = text.lang !== language));
  document.body.hidden = false;
  window.close();
}
