import { AddonModScormDataModel12, type ScormTrack, type ScormVisit } from './data-model';

/*
 * Runs in a page of its own between the host of packages and the parts of one: they look for `API` in the windows around
 * them. Only one part is there at a time.
 */

/** What the app hands over at first. */
export interface ScormRun extends ScormVisit {
  part: ScormPart;
}

export interface ScormPart {
  scoId: number;
  /** The address of its page, below the package's folder. */
  launch: string;
}

/** What is saved for good. */
export interface ScormSave {
  scoId: number;
  tracks: ScormTrack[];
}

/** What the player is told: something was saved, or another part is to follow. */
export type ScormNews = 'saved' | 'next' | 'previous';

const { packageHost } = parent as unknown as {
  packageHost: {
    data: ScormRun;
    save(value: ScormSave): boolean;
    tell(news: ScormNews): void;
    onmessage: (part: ScormPart) => void;
  };
};

const { part: firstPart, ...visit } = packageHost.data;
/** Whether the part has to go: those that end only then lead nowhere. */
let isGoing = false;
const model = new AddonModScormDataModel12(
  visit,
  {
    save: (scoId, tracks) => packageHost.save({ scoId, tracks }),
    onSaved: () => packageHost.tell('saved'),
    onMove: (direction) => isGoing || packageHost.tell(direction),
  },
  firstPart.scoId,
);
Object.assign(window, { API: callsOf(model) });
show(firstPart);

packageHost.onmessage = (part) => {
  removePart();
  model.loadSco(part.scoId);
  show(part);
};
window.addEventListener('pagehide', () => {
  removePart();
  model.leave();
});

/** The calls of the standard, which answer text. Many parts keep them apart from their object: `get = API.LMSGetValue`. */
function callsOf(api: AddonModScormDataModel12): object {
  const names = Object.getOwnPropertyNames(AddonModScormDataModel12.prototype);
  const calls = names.filter((name) => name.startsWith('LMS')) as 'LMSSetValue'[];

  return Object.fromEntries(
    calls.map((name) => [name, (...values: [string, unknown]) => String(api[name](...values))]),
  );
}

/** Parts save when they go, still under their own id. */
function removePart(): void {
  isGoing = true;
  document.body.replaceChildren();
  isGoing = false;
}

function show({ launch }: ScormPart): void {
  const frame = document.createElement('iframe');
  frame.allowFullscreen = true;
  frame.src = `../${launch}`;
  document.body.append(frame);
}
