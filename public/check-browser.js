// Looks for all that the app can't do without and older browsers lack, before any other script. Those may not even be able to
// read the others, so this one is written as they all can. The README names their versions.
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
  }
})();
