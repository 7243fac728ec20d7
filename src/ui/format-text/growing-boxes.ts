/**
 * On a phone, words take more lines than their author has seen, so a box of a fixed height grows with them: else they would lie
 * over what follows. Those that scroll stay as they are, and those that cut a picture. Answers how to end that.
 */
export function letBoxesGrow(text: HTMLElement): () => void {
  const boxes = Array.from(
    text.querySelectorAll<HTMLElement>('[style*="height"]:not(img, video, iframe)'),
  ).filter(({ style }) => style.height);
  if (!boxes.length) {
    return () => {};
  }
  let nextFrame = 0;
  const grow = () => {
    const heights = boxes.map((box) => (isTooSmall(box) ? box.clientHeight : 0));
    boxes.forEach(({ style }, index) => {
      if (heights[index]) {
        style.minHeight = `${heights[index]}px`;
        style.height = 'auto';
      }
    });
  };
  // Also when the device is turned, and when a text comes into sight. Browsers report an error when sizes change while they are
  // being told.
  const sizes = new ResizeObserver(() => {
    cancelAnimationFrame(nextFrame);
    nextFrame = requestAnimationFrame(grow);
  });
  sizes.observe(text);
  // A picture that comes later changes only what it stands in.
  boxes.forEach(({ children }) => [...children].forEach((part) => sizes.observe(part)));

  return () => {
    sizes.disconnect();
    cancelAnimationFrame(nextFrame);
  };
}

function isTooSmall(box: HTMLElement): boolean {
  const { clientHeight, scrollHeight, style } = box;
  // One that has grown goes on by itself. What lies outside it would make it grow for ever.
  const isDone = style.height === 'auto';
  // In those of one pixel are words that only screen readers are to say.
  if (isDone || clientHeight <= 1 || scrollHeight <= clientHeight) {
    return false;
  }
  const { overflowY } = getComputedStyle(box);

  return overflowY === 'visible' || (overflowY === 'hidden' && !box.querySelector('img'));
}
