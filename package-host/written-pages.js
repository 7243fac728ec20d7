// Scripts write whole pages into empty frames and windows, such as a larger picture. Browsers ask no worker for what these
// show, so they get it from here.

/** Looks after the frames of a page. */
function watchFrames(page) {
  const known = new WeakSet();
  followElements(page, 'iframe, frame', (frame) => {
    if (!known.has(frame)) {
      known.add(frame);
      serveWritten(frame.contentWindow);
    }
  });
}

/** Shows files of the package in what is written there. A page that is loaded in its place needs no help. */
function serveWritten(frame) {
  if (nameOf(frame) === undefined) {
    return;
  }
  followElements(frame.document, 'img, input, audio, video, source, embed, link', (element) => {
    const name = element.localName === 'link' ? 'href' : 'src';
    const file = window.packageHost.addressOf(element[name].split(/[?#]/, 1)[0]);
    if (file) {
      element[name] = file;
    }
  });
}

function followElements(page, selector, task) {
  const look = () => page.querySelectorAll(selector).forEach(task);
  look();
  new MutationObserver(look).observe(page, {
    childList: true,
    subtree: true,
    attributeFilter: ['src'],
  });
}
