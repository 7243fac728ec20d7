import type { CoreH5PDisplayOptions } from '@/services/h5p/h5p';

/*
 * Runs in the page of an interactive content, between the host of packages and the public player, which is loaded before.
 * It hands over what people do as the player tells it: the app looks at it closely.
 */

/** What the app hands over at first. */
export interface H5PRun {
  displayOptions: CoreH5PDisplayOptions;
  /** Whether what people do is kept. In texts it is practice. */
  isKept: boolean;
  /** Where somebody has stopped, and in which attempt. */
  earlier?: { attempt: string; state: string };
}

/** What is saved for good. */
export interface H5PSave {
  id: string;
  /** The key of the attempt that it belongs to. */
  attempt: string;
  /** What somebody has achieved. */
  statement?: unknown;
  /** Where they are now, as the content itself has written it; nothing once they are through. */
  state: string | null;
}

/** What the app is told. */
export type H5PNews =
  | { height: number }
  /** Somebody does something. */
  | { isAtWork: true }
  /** Somebody is through. */
  | { isDone: true }
  | { hasFailed: true };

interface Statement {
  verb: { id: string };
  result?: object;
  context?: { contextActivities?: { parent?: object } };
}

declare const H5PStandalone: {
  H5P: new (element: Element, options: object) => Promise<unknown>;
};
/** Exists once a content has been started. */
declare const H5P: {
  externalDispatcher: {
    on(name: string, listener: (event: { data: { statement: Statement } }) => void): void;
  };
  instances: { getCurrentState?(): unknown }[];
};

const { packageHost } = parent as unknown as {
  packageHost: { data: H5PRun; save(value: H5PSave): boolean; tell(news: H5PNews): void };
};
const { displayOptions, isKept, earlier } = packageHost.data;
const content = document.getElementById('content')!;
let attempt = earlier?.attempt ?? crypto.randomUUID();
let savedState = earlier?.state ?? null;
let isDone = false;
let lastVerb = '';

start().catch((error) => {
  console.error(error);
  packageHost.tell({ hasFailed: true });
});

async function start(): Promise<void> {
  await new H5PStandalone.H5P(content, {
    h5pJsonPath: '.',
    frameJs: '_run/frame.bundle.js',
    frameCss: '_run/styles/h5p.css',
    embedType: 'div',
    fullScreen: true,
    ...displayOptions,
    ...(earlier && { contentUserData: [{ state: earlier.state }] }),
    // Without a number it takes no earlier state. It needn't save by itself.
    saveFreq: 1e6,
  });
  if (!H5P.instances.length) {
    throw new Error('The content has not started');
  }
  H5P.externalDispatcher.on('xAPI', ({ data }) => follow(data.statement));
  const savePlace = () => isDone || save();
  // Contents don't tell every step, such as turning a page.
  for (const type of ['click', 'keyup', 'pointerup']) {
    document.addEventListener(type, () => setTimeout(savePlace), true);
  }
  document.addEventListener('visibilitychange', savePlace);
  window.addEventListener('pagehide', savePlace);

  tellHeight();
  new ResizeObserver(tellHeight).observe(content);
}

function tellHeight(): void {
  packageHost.tell({ height: Math.ceil(content.getBoundingClientRect().height) });
}

function follow(statement: Statement): void {
  if (/\/attempted$/.test(statement.verb.id)) {
    return;
  }
  const isWhole = !statement.context?.contextActivities?.parent;
  const isResult = !!statement.result && /\/(answered|completed)$/.test(statement.verb.id);
  // Some contents tell their end twice, as "answered" and as "completed".
  if (isDone && isWhole && isResult && statement.verb.id !== lastVerb) {
    return;
  }
  if (isDone) {
    // Whoever goes on after the end begins anew.
    attempt = crypto.randomUUID();
  }
  isDone = isWhole && isResult;
  lastVerb = statement.verb.id;
  save(isResult ? statement : undefined);
  packageHost.tell(isDone ? { isDone } : { isAtWork: true });
}

function save(statement?: Statement): void {
  const current = isDone ? undefined : H5P.instances[0].getCurrentState?.();
  const state = current === undefined ? null : JSON.stringify(current);
  if (isKept && (statement || state !== savedState)) {
    savedState = state;
    packageHost.save({ id: crypto.randomUUID(), attempt, statement, state });
  }
}
