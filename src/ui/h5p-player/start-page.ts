/** The page around a content, under a name that no package has. It lies beside the package's own files. */
export const START_PAGE = '_run.html';

/** The parts of the public player that every content needs. */
const PLAYER = [
  'main.bundle.js',
  'frame.bundle.js',
  'styles/h5p.css',
  'fonts/h5p-core-30.woff2',
  'fonts/h5p-theme.woff2',
  'images/throbber.gif',
];

/** The page and what it loads, by their paths. */
export async function makeStartPage(): Promise<[path: string, content: Blob][]> {
  const page = new Blob([
    `<!doctype html><html class="h5p-iframe"><meta charset="utf-8">
    <meta name="viewport" content="width=device-width"><title>Content</title>
    <style>body { overflow: hidden } #content { display: flow-root }</style>
    <body><div id="content"></div>
    <script src="_run/main.bundle.js"></script><script src="_run/run.js"></script>`,
  ]);
  const parts = [
    ...PLAYER.map((path) => [path, `h5p-player/${path}`]),
    ['run.js', 'run-times/h5p-player.js'],
  ].map(async ([path, address]): Promise<[string, Blob]> => [`_run/${path}`, await load(address)]);

  return [[START_PAGE, page], ...(await Promise.all(parts))];
}

async function load(path: string): Promise<Blob> {
  const response = await fetch(new URL(`assets/${path}`, document.baseURI));
  if (!response.ok) {
    throw new Error(`The player of contents lacks ${path}`);
  }

  return response.blob();
}
