// Runs first in each page of a package, for old contents that browsers have left behind.
{
  let outer = window;
  while (!outer.packageHost && outer.parent !== outer) {
    outer = outer.parent;
  }

  // Requests that pages wait for never reach a worker.
  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (method, url, isAsync = true, ...rest) {
    const address = new URL(url, document.baseURI).href.split(/[?#]/, 1)[0];
    const file = isAsync ? undefined : outer.packageHost?.addressOf(address);

    return open.call(this, method, file ?? url, isAsync, ...rest);
  };

  // Browsers give up "unload", when many contents save. Where it still comes, it is the second one.
  let isLeft = false;
  window.addEventListener('unload', (event) => {
    if (isLeft) {
      event.stopImmediatePropagation();
    }
    isLeft = true;
  });
  window.addEventListener('pagehide', () => window.dispatchEvent(new Event('unload')));
}
