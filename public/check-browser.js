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

  // Or the browser has kept an old page, and the web server has its scripts no more. The service worker's pages are its own matter.
  if (!navigator.serviceWorker || !navigator.serviceWorker.controller) {
    addEventListener('error', renewPage, true);
  }

  function renewPage(event) {
    var script = event.target;
    if (script.localName === 'script' && script.type === 'module') {
      fetch(location.href, { cache: 'reload' })
        .then(function (response) {
          return response.text();
        })
        .then(function (page) {
          if (page.indexOf('<app-root') >= 0 && page.indexOf(script.getAttribute('src')) < 0) {
            location.reload();
          }
        });
    }
  }
})();
