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

  // Many contents save when they end. But browsers give up "unload", and leave "beforeunload" out where a frame is removed.
  const told = new Set();
  const endings = ['beforeunload', 'unload'];
  for (const type of endings) {
    window.addEventListener(type, (event) => {
      if (told.has(type)) {
        event.stopImmediatePropagation();
      }
      told.add(type);
    });
  }
  window.addEventListener('pagehide', () =>
    endings.filter((type) => !told.has(type)).forEach((type) => dispatchEvent(new Event(type))),
  );
}
