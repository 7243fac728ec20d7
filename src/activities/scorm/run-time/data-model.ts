import {
  dottedName,
  ERRORS,
  FROM_SITE,
  genericName,
  listElements,
  type ScormElement,
  trackName,
} from './elements';
import { addTime } from './time-span';

/** "browse" looks without credit, "review" at what is finished. */
export type ScormMode = 'normal' | 'browse' | 'review';

/** A value of a part, as sites store it. */
export interface ScormTrack {
  element: string;
  value: string | number;
}

/** What a part knows of the person and the attempt when it begins. */
export interface ScormPartData {
  /** What was stored in this attempt. */
  userdata: Record<string, string | number>;
  /** What its elements hold at first. */
  defaultdata: Record<string, string | number>;
}

export interface ScormVisit {
  scorm: { scormStandard: boolean; autocommit: boolean; auto: boolean };
  /** By the ids of the parts. */
  userData: Record<number, ScormPartData>;
  mode: ScormMode;
  canSaveTracks: boolean;
}

export interface ScormVisitHost {
  /** Answers whether the values are safe. */
  save(scoId: number, tracks: ScormTrack[]): boolean;
  /** Something was saved, so parts may show or open otherwise. */
  onSaved(): void;
  /** A part has ended, and another one is to follow. */
  onMove(direction: 'next' | 'previous'): void;
}

/** After which time values are saved by themselves, where the package wants it. In milliseconds. */
const SAVE_AFTER = 60_000;

const STATUS = 'cmi.core.lesson_status';
const TOTAL_TIME = 'cmi.core.total_time';
const SESSION_TIME = 'cmi.core.session_time';
const NO_TIME = '00:00:00';
const UNTOUCHED: (string | number)[] = ['not attempted', 'browsed'];

/** A part of the package. */
interface Part {
  /** In the order in which they came. */
  values: Map<string, string | number>;
  /** What the site has, or is certain to get. */
  saved: Map<string, string | number>;
  /** Whether there were results before this visit. */
  isBegun: boolean;
}

/**
 * What stands behind the calls of SCORM 1.2: one for each visit to an attempt. The parts of a package find it as `API` and
 * keep what people do in it.
 */
export class AddonModScormDataModel12 {
  private readonly elements: Map<string, ScormElement>;
  private readonly parts = new Map<number, Part>();
  private initialized = false;
  private errorCode = '0';
  private timer?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly visit: ScormVisit,
    private readonly host: ScormVisitHost,
    private scoId: number,
  ) {
    this.elements = listElements(visit.scorm.scormStandard);
    for (const [id, data] of Object.entries(visit.userData)) {
      this.parts.set(Number(id), this.makePart(data));
    }
  }

  // For the page around the parts.

  /** Makes another part the current one. What the one before hasn't saved is saved now. */
  loadSco(scoId: number): void {
    this.leave();
    this.scoId = scoId;
  }

  /** The part goes. Those that never said that they have ended lose nothing either. */
  leave(): void {
    this.stopTimer();
    this.initialized = false;
    this.store();
  }

  // The calls of SCORM 1.2.

  LMSInitialize(parameter?: string): string {
    return this.answer(() => {
      if (parameter) {
        return '201';
      }
      if (this.initialized) {
        return '101';
      }
      this.initialized = true;
      this.beginVisit();
      return '0';
    });
  }

  LMSFinish(parameter?: string): string {
    return this.answer(() => {
      const error = this.refuse(parameter);
      if (error) {
        return error;
      }
      this.stopTimer();
      this.initialized = false;
      const event = this.valueOf('nav.event');
      const isSafe = this.store(true);
      if (event || this.visit.scorm.auto) {
        this.host.onMove(event && event !== 'continue' ? 'previous' : 'next');
      }
      this.host.onSaved();
      return isSafe ? '0' : '101';
    });
  }

  LMSCommit(parameter?: string): string {
    return this.answer(() => {
      this.stopTimer();
      const error = this.refuse(parameter);
      if (error) {
        return error;
      }
      const isSafe = this.store();
      this.host.onSaved();
      return isSafe ? '0' : '101';
    });
  }

  LMSGetValue(name: string): string | number {
    const element = this.elements.get(genericName(name));
    this.errorCode = !this.initialized
      ? '301'
      : !element
        ? this.explainMissing(genericName(name))
        : element.canRead
          ? '0'
          : '404';

    return this.errorCode === '0' ? this.valueOf(dottedName(name)) : '';
  }

  LMSSetValue(name: string, value: unknown): string {
    return this.answer(() => {
      const element = this.elements.get(genericName(name));
      if (!this.initialized) {
        return '301';
      }
      if (!element) {
        return '201';
      }
      const text = String(value);
      if (!element.canWrite || !element.accepts!(text)) {
        return element.writeError;
      }

      return this.makeRoom(dottedName(name))
        ? this.setValue(dottedName(name), text, element)
        : '201';
    });
  }

  LMSGetLastError(): string {
    return this.errorCode;
  }

  LMSGetErrorString(code: string): string {
    return ERRORS[code] ?? '';
  }

  LMSGetDiagnostic(parameter: string): string {
    return parameter || this.errorCode;
  }

  /** Keeps the error of a call, and answers whether there was none. */
  private answer(call: () => string): string {
    this.errorCode = call();

    return String(this.errorCode === '0');
  }

  private refuse(parameter?: string): string | undefined {
    return parameter ? '201' : this.initialized ? undefined : '301';
  }

  private explainMissing(name: string): string {
    const has = (ending: string) =>
      name.endsWith(ending) && this.elements.has(name.slice(0, -ending.length));

    return has('._children') ? '202' : has('._count') ? '203' : '201';
  }

  // Values.

  /** The site may know nothing yet of one that has come with a new version of the package. */
  private get part(): Part {
    const part = this.parts.get(this.scoId) ?? this.makePart({ userdata: {}, defaultdata: {} });
    this.parts.set(this.scoId, part);

    return part;
  }

  private valueOf(name: string): string | number {
    return this.part.values.get(name) ?? '';
  }

  private makePart({ userdata, defaultdata }: ScormPartData): Part {
    const values: Part['values'] = new Map();
    for (const [name, { initial }] of this.elements) {
      const value = initial === FROM_SITE ? (defaultdata[name] ?? userdata[name]) : initial;
      if (value !== undefined && !name.includes('.n.')) {
        values.set(name, value);
      }
    }
    // Whoever has only looked at a part hasn't begun it.
    const status = values.get(STATUS) || 'not attempted';
    const isBegun = !UNTOUCHED.includes(status);
    values.set(STATUS, isBegun ? status : 'not attempted');
    const part = { values, saved: new Map(values), isBegun };
    for (const [track, value] of Object.entries(userdata)) {
      const name = dottedName(track);
      if (genericName(name) !== name && this.elements.has(genericName(name))) {
        values.set(name, value);
        part.saved.set(name, value);
        raiseCounts(values, name);
      }
    }
    values.set('cmi.core.credit', this.visit.mode === 'normal' ? 'credit' : 'no-credit');
    values.set('cmi.core.lesson_mode', this.visit.mode);

    return part;
  }

  /** A part that is opened again goes on with the time so far. */
  private beginVisit(): void {
    const { values } = this.part;
    const time = String(this.valueOf(SESSION_TIME));
    if (time !== NO_TIME) {
      values.set(TOTAL_TIME, this.totalTime());
      values.set(SESSION_TIME, NO_TIME);
      values.set('cmi.core.entry', this.valueOf('cmi.core.exit') === 'suspend' ? 'resume' : '');
    }
    values.set('nav.event', '');
  }

  private totalTime(): string {
    return addTime(String(this.valueOf(TOTAL_TIME)), String(this.valueOf(SESSION_TIME)));
  }

  private setValue(name: string, text: string, { range, writeError }: ScormElement): string {
    const { values } = this.part;
    if (this.visit.scorm.autocommit) {
      this.timer ??= setTimeout(() => this.LMSCommit(''), SAVE_AFTER);
    }
    if (!range) {
      values.set(name, name === 'cmi.comments' ? `${this.valueOf(name)}${text}` : text);
      return '0';
    }
    const number = Number(text);
    if (!(number >= range[0] && number <= range[1])) {
      return writeError;
    }
    values.set(name, number);

    return '0';
  }

  /** The entries of lists come one after the other. Answers whether there is a place for this one. */
  private makeRoom(name: string): boolean {
    const { values } = this.part;
    const setFirst = (element: string, value: string | number) =>
      values.has(element) || values.set(element, value);
    const [, objective] = /^(cmi\.objectives\.\d+)\./.exec(name) ?? [];
    if (objective) {
      setFirst(`${objective}.score._children`, 'raw,min,max');
      ['raw', 'min', 'max'].forEach((end) => setFirst(`${objective}.score.${end}`, ''));
    }
    const [, interaction] = /^(cmi\.interactions\.\d+)\./.exec(name) ?? [];
    if (interaction) {
      setFirst(`${interaction}.objectives._count`, 0);
      setFirst(`${interaction}.correct_responses._count`, 0);
    }

    return indexesOf(name).every(({ list, index }) => {
      const count = Number(values.get(`${list}._count`) ?? 0);
      if (index <= count) {
        values.set(`${list}._count`, Math.max(count, index + 1));
      }
      return index <= count;
    });
  }

  // Saving.

  /** Hands over what has changed. Values count as saved once they are safe. */
  private store(isLast = false): boolean {
    if (isLast) {
      this.judge();
    }
    const { saved } = this.part;
    const tracks = this.visit.canSaveTracks ? this.collect() : [];
    const isSafe = !tracks.length || this.host.save(this.scoId, tracks);
    if (isSafe) {
      tracks.forEach(({ element, value }) => saved.set(dottedName(element), value));
    }

    return isSafe;
  }

  /** A part that has ended without a word about it was done. With a score to reach, that score decides. */
  private judge(): void {
    const { values } = this.part;
    if (this.valueOf(STATUS) === 'not attempted') {
      values.set(STATUS, 'completed');
    }
    const [needed, reached] = ['cmi.student_data.mastery_score', 'cmi.core.score.raw'].map((name) =>
      this.valueOf(name),
    );
    if (this.visit.mode === 'normal' && needed !== '' && reached !== '') {
      values.set(STATUS, Number(reached) >= Number(needed) ? 'passed' : 'failed');
    }
  }

  private collect(): ScormTrack[] {
    const { values, saved, isBegun } = this.part;
    if (this.visit.mode !== 'normal') {
      // Looking changes no results. It only leaves a mark where there are none.
      const isNew = this.visit.mode === 'browse' && !isBegun && saved.get(STATUS) !== 'browsed';
      return isNew ? [{ element: STATUS, value: 'browsed' }] : [];
    }
    const changed = [...values].filter(
      ([name, value]) =>
        name !== SESSION_TIME &&
        name.startsWith('cmi') &&
        this.elements.get(genericName(name))?.canWrite &&
        value !== saved.get(name) &&
        // Made for a list whose other values were set.
        (value !== '' || saved.has(name)),
    );
    const totalTime = this.totalTime();
    if (totalTime !== addTime(String(saved.get(TOTAL_TIME) ?? ''), '')) {
      changed.push([TOTAL_TIME, totalTime]);
    }

    return changed.map(([name, value]) => ({ element: trackName(name), value }));
  }

  private stopTimer(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}

/** The lists in a name, with the index in each: "cmi.interactions" and 2, "cmi.interactions.2.objectives" and 0. */
function indexesOf(name: string): { list: string; index: number }[] {
  return [...name.matchAll(/\.(\d+)(?=\.)/g)].map((match) => ({
    list: name.slice(0, match.index),
    index: Number(match[1]),
  }));
}

/** Stored values come in any order. */
function raiseCounts(values: Part['values'], name: string): void {
  for (const { list, index } of indexesOf(name)) {
    const count = `${list}._count`;
    values.set(count, Math.max(Number(values.get(count) ?? 0), index + 1));
  }
}
