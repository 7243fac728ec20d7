/** The page around the parts of a package, under a name that no package has. */
export const START_PAGE = '_run/index.html';

/** It holds the run time, which the build has made of `run-time/`. */
export async function makeStartPage(): Promise<Blob> {
  const response = await fetch(new URL('assets/run-times/scorm.js', document.baseURI));
  if (!response.ok) {
    throw new Error('The run time of packages is missing');
  }

  return new Blob([
    `<!doctype html><meta charset="utf-8"><title>Package</title>
    <style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0 }</style>
    <body><script>${await response.text()}</script>`,
  ]);
}
