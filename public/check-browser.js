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

  /** Looks at the page and its script anew, and starts again if one of them was out of date. */
  function renew(event) {
    // A script that can't be loaded has an event of its own. One that can't be read is named by the window's.
    var address = event.target.src || event.filename;
    var isOfPage = [].some.call(document.scripts, function (script) {
      return script.type === 'module' && script.src === address;
    });
    // Afterwards, somebody may have begun to write.
    if (!isOfPage || !document.getElementById('start')) {
      return;
    }

    Promise.all([read(address, 'force-cache'), read(location.href, 'reload')]).then(
      function (kept) {
        return read(address, 'reload').then(function (script) {
          var isOld = kept[1].indexOf(address.split('/').pop()) < 0;
          // Some web servers answer with the app's page for a script that isn't there yet.
          var isNewScript = script !== kept[0] && script.indexOf('<app-root') < 0;
          if (kept[1].indexOf('<app-root') >= 0 && (isOld || isNewScript)) {
            location.reload();
          }
        });
      },
    );
  }

  function read(address, cache) {
    return fetch(address, { cache: cache }).then(function (response) {
      return response.text();
    });
  }
})();
