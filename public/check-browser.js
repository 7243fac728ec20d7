// Looks for what keeps the app from starting, before any other script: all that it can't do without and older browsers lack. Those
// may not even be able to read the others, so this one is written as they all can. The README names their versions.
(function () {
  var isNewEnough =
    'Promise' in window &&
    'withResolvers' in Promise &&
    'groupBy' in Map &&
    'fromAsync' in Array &&
    'Segmenter' in Intl &&
    'popover' in HTMLElement.prototype;

  if (!isNewEnough) {
    document.documentElement.className = 'old-browser';
    return;
  }

  // Or the browser has kept an old page, whose scripts the web server has no more; or half of a script, from the midst of an upload.
  // The service worker's pages are its own matter.
  if (!navigator.serviceWorker || !navigator.serviceWorker.controller) {
    addEventListener('error', renew, true);
  }

  var PAUSE = 'renewal-pause';
  /** The addresses of the page's scripts, and of those that they begin with. */
  var scripts;
  /** What the browser has kept of them. */
  var kept;

  /** When a script of the page fails, looks for newer ones until the app starts. */
  function renew(event) {
    // A script that can't be loaded has an event of its own. One that can't be read is named by the window's.
    var address = event.target.src || event.filename;
    var elements = document.querySelectorAll('script[type=module], link[rel=modulepreload]');
    scripts = [].map.call(elements, function (element) {
      return element.src || element.href;
    });
    if (isStarting() && scripts.indexOf(address) >= 0) {
      removeEventListener('error', renew, true);
      kept = readScripts('force-cache');
      // This page may already be one that was renewed.
      lookAfter(Number(sessionStorage.getItem(PAUSE)));
    }
  }

  /** The pauses get longer and longer, in milliseconds: the web server may be really broken. */
  function lookAfter(pause) {
    var next = 2 * pause || 10000;
    setTimeout(function () {
      Promise.all([kept, readScripts('reload'), read(location.href, 'reload', 'html')]).then(
        function (found) {
          if (!isStarting()) {
            return;
          }
          if (hasNews(found[0], found[1], found[2])) {
            sessionStorage.setItem(PAUSE, next);
            location.reload();
          } else {
            lookAfter(next);
          }
        },
      );
    }, pause);
  }

  /** Afterwards, somebody may have begun to write. */
  function isStarting() {
    return !!document.getElementById('start');
  }

  function hasNews(former, present, page) {
    var isOldPage = scripts.some(function (address) {
      return page.indexOf(address.split('/').pop()) < 0;
    });
    var isNewScript = present.some(function (script, index) {
      return script && script !== former[index];
    });

    return page.indexOf('<app-root') >= 0 && (isOldPage || isNewScript);
  }

  function readScripts(cache) {
    return Promise.all(
      scripts.map(function (address) {
        return read(address, cache, 'javascript');
      }),
    );
  }

  /** Nothing when it can't be had. Some web servers answer with the app's page for a script that isn't there yet. */
  function read(address, cache, type) {
    return fetch(address, { cache: cache })
      .then(function (response) {
        var found = response.headers.get('content-type') || '';
        return response.ok && found.indexOf(type) >= 0 ? response.text() : '';
      })
      .then(null, function () {
        return '';
      });
  }
})();
