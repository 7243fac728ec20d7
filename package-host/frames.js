// Lets the pages of a package lead each other's frames. In a sandbox, a page may lead only the frames inside it, and the menu of
// an old course stands beside what it opens. The host's page is above them all, so it does that for them.

/** The frame that a page means by a name; nothing when it means itself or a new window. */
function findFrame(name, page) {
  const place = name?.toLowerCase();
  if (place !== '_parent' && place !== '_top') {
    return name && framesIn(window).find((frame) => nameOf(frame) === name);
  }
  if (isOurs(page)) {
    return undefined;
  }
  let frame = page;
  while (!isOurs(frame.parent) && (place === '_top' || frame === page)) {
    frame = frame.parent;
  }

  return frame;
}

/** Opens an address in a frame. A relative one counts from the page whose script has called. */
function leadFrame(frame, address, isReplacement) {
  if (isReplacement) {
    frame.location.replace(address);
  } else {
    frame.location.href = address;
  }
}

/** Frames and their documents as their neighbours get them, always the same ones. */
const led = new WeakMap();

/** A frame as its neighbours get it: they lead it from here, and find all else as it is. */
function ledFrame(frame) {
  return ledPart(frame, frame, {
    get document() {
      return ledPart(frame.document, frame);
    },
  });
}

/** The frame itself or its document: either has its location. */
function ledPart(part, frame, own = {}) {
  if (!led.has(part)) {
    Object.defineProperty(own, 'location', {
      get: () => ledLocation(frame),
      set: (address) => leadFrame(frame, address),
    });
    led.set(part, passOn(part, own));
  }

  return led.get(part);
}

function ledLocation(frame) {
  const own = {
    assign: (address) => leadFrame(frame, address),
    replace: (address) => leadFrame(frame, address, true),
    get href() {
      return frame.location.href;
    },
    set href(address) {
      leadFrame(frame, address);
    },
  };
  for (const part of ['pathname', 'search', 'hash']) {
    Object.defineProperty(own, part, {
      get: () => frame.location[part],
      set(value) {
        const address = new URL(frame.location);
        address[part] = value;
        leadFrame(frame, address.href);
      },
    });
  }

  return passOn(frame.location, own);
}

/** An object that has some members of its own, and all others of another one. */
function passOn(object, own) {
  return new Proxy(own, {
    has: (_, name) => name in object,
    get(_, name) {
      const value = Object.hasOwn(own, name) ? own[name] : object[name];
      if (typeof value === 'function') {
        // The browser's own functions work for their own object only.
        return value.prototype ? value : value.bind(object);
      }
      return framesIn(window).includes(value) && !isOurs(value) ? ledFrame(value) : value;
    },
    set(_, name, value) {
      (Object.hasOwn(own, name) ? own : object)[name] = value;
      return true;
    },
  });
}

/** Around the pages of a package stands this one, and often a start page of ours. */
function isOurs(page) {
  return page === window || (page === window[0] && shown.data !== undefined);
}

function framesIn(page) {
  const frames = Array.from({ length: page.length }, (_, index) => page[index]);

  return frames.flatMap((frame) => [frame, ...framesIn(frame)]);
}

function nameOf(frame) {
  try {
    return frame.name;
  } catch {
    // A page of the web, which nobody else leads.
    return undefined;
  }
}
