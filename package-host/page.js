// Runs first in each page of a package, for old contents that browsers have left behind.
{
  let outer = window;
  while (outer && !outer.packageHost) {
    // Some courses open a window of their own.
    outer = outer.parent === outer ? outer.opener : outer.parent;
  }
  const packageHost = outer?.packageHost;

  // Browsers let no page in a sandbox set it. Old ones do so to reach each other, which they can here anyway.
  Object.defineProperty(document, 'domain', { value: location.hostname, writable: true });

  // Browsers take none from pages inside another site, and some courses carry answers from page to page in them.
  const cookies = packageHost?.cookies ?? new Map();
  Object.defineProperty(document, 'cookie', {
    get: () => Array.from(cookies, (cookie) => cookie.join('=')).join('; '),
    set(cookie) {
      const [pair, ...rules] = `${cookie}`.split(';');
      const [name, ...value] = pair.split('=');
      const isOver = rules.some(
        (rule) =>
          /^\s*max-age=(0|-)/i.test(rule) || Date.parse(rule.split(/expires=/i)[1]) < Date.now(),
      );
      cookies[isOver ? 'delete' : 'set'](name.trim(), value.join('=').trim());
    },
  });

  // For a moment after an update, the host's page is older than this script.
  packageHost?.watchFrames?.(document);

  // Requests that pages wait for never reach a worker.
  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (method, url, isAsync = true, ...rest) {
    const address = new URL(url, document.baseURI).href.split(/[?#]/, 1)[0];
    const file = isAsync ? undefined : packageHost?.addressOf(address);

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
  const end = () =>
    endings.filter((type) => !told.has(type)).forEach((type) => dispatchEvent(new Event(type)));
  window.addEventListener('pagehide', end);

  if (packageHost && window.top !== outer.top) {
    const leave = () => {
      end();
      window.top.close();
    };
    packageHost.endings.add(leave);
    window.addEventListener('pagehide', () => packageHost.endings.delete(leave));
  } else if (packageHost) {
    window.addEventListener('keydown', ({ key, defaultPrevented }) => {
      if (key === 'Escape' && !defaultPrevented) {
        packageHost.endFullScreen();
      }
    });

    // Pages lead each other's frames: a menu the text beside it. Here only the host's page may do that.
    const findFrame = (name) =>
      packageHost.findFrame(name || document.querySelector('base[target]')?.target, window);

    window.addEventListener('click', (event) => {
      const { altKey, button, ctrlKey, defaultPrevented, metaKey, shiftKey } = event;
      const isOther = defaultPrevented || button || altKey || ctrlKey || metaKey || shiftKey;
      const link = event.composedPath().find((element) => element.matches?.('a[href], area[href]'));
      const frame = !isOther && link && !link.hasAttribute('download') && findFrame(link.target);
      if (frame) {
        event.preventDefault();
        packageHost.leadFrame(frame, link.href);
      }
    });

    /** Answers whether the form's fields went to another frame. Nobody here takes those that are posted. */
    const sendForm = (form, submitter = null) => {
      const read = (name) =>
        submitter?.getAttribute(`form${name}`) ?? form.getAttribute(name) ?? '';
      const frame = read('method').toLowerCase() !== 'post' && findFrame(read('target'));
      if (frame) {
        const address = new URL(read('action'), document.baseURI);
        address.search = new URLSearchParams(new FormData(form, submitter));
        packageHost.leadFrame(frame, address.href);
      }
      return !!frame;
    };
    window.addEventListener('submit', (event) => {
      if (!event.defaultPrevented && sendForm(event.target, event.submitter)) {
        event.preventDefault();
      }
    });
    const { submit } = HTMLFormElement.prototype;
    HTMLFormElement.prototype.submit = function () {
      if (!sendForm(this)) {
        submit.call(this);
      }
    };

    const openWindow = window.open;
    window.open = (address = '', name = '_blank', ...options) => {
      const frame = packageHost.findFrame(name, window);
      if (!frame) {
        const opened = openWindow.call(window, address, name, ...options);
        if (opened && !address) {
          packageHost.serveWritten?.(opened);
        }
        return opened;
      }
      if (address) {
        packageHost.leadFrame(frame, new URL(address, document.baseURI).href);
      }
      return packageHost.ledFrame(frame);
    };

    // For `parent.main.location = …`: all pages around find the frames of a page by their names.
    const nameFrames = (page) => {
      const find = (name) =>
        [...page.document.querySelectorAll('frame, iframe')].find((frame) => frame.name === name);
      for (const { name } of page.document.querySelectorAll('frame[name], iframe[name]')) {
        // Scripts may call something else by that name.
        if (name && !Object.hasOwn(page, name)) {
          const set = (value) =>
            Object.defineProperty(page, name, { value, writable: true, configurable: true });
          const get = () => packageHost.ledFrame(find(name).contentWindow);
          Object.defineProperty(page, name, { get, set, configurable: true });
        }
      }
    };
    nameFrames(window.parent);
    document.addEventListener('DOMContentLoaded', () => nameFrames(window));
    if (window.frameElement.localName === 'frame') {
      // In framesets, pages lead each other by numbers, too, and the set as a whole.
      window.parent = packageHost.ledFrame(window.parent);
    }
  }
}
