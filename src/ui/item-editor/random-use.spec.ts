import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';

import { CoreWSError } from '@/services/errors/errors';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { TestAccounts } from '@/testing/accounts';
import { CoreItemEditor } from './item-editor';

/*
 * Plays what nobody thinks of when they write a test: people who open, write, save and leave notes in any order, while the site
 * answers late or refuses. The cases are the same in each run, and a failure names the fewest steps that lead to it.
 *
 * Each text names its note and its version: "C3" is a text of note C.
 */

interface Note extends Partial<SiteChangeBase> {
  text: string;
}

let players = 0;

/** Somebody with a site. A step that makes no sense at its moment does nothing, so that any others can be left out. */
class Player {
  /** What must not get lost: the newest text of each note, unless somebody has given it up. */
  private readonly newest = new Map([['A', 'A0']]);
  private readonly onSite = new Map([['1', 'A0']]);
  private notes = 1;
  private versions = 0;
  private page?: ReturnType<Player['makePage']>;
  /** Nothing while the site keeps silent. */
  private siteSays?: 'yes' | 'no';
  private hearSite = Promise.withResolvers<void>();

  private readonly work: CoreOfflineWork<Note, { id: string }> = {
    // Each has unsent notes of their own.
    name: `test_note_${++players}`,
    getItemId: ({ id }) => id,
    send: async ({ id, data: { text } }) => {
      await this.untilSiteAnswers();
      if (this.siteSays === 'no') {
        throw new CoreWSError({ message: 'No.', errorcode: 'nopermissions' });
      }
      const noteId = this.onSite.has(id) ? id : String(this.onSite.size + 1);
      this.onSite.set(noteId, text);
      return { id: noteId };
    },
  };

  constructor(private readonly siteId: string) {}

  readonly steps = {
    'begin a note': () => this.open(),
    'open note A': () => this.open('1'),
    write: () => this.write(),
    'write and save': () => {
      if (this.write()) {
        void this.page!.editor.save();
      }
    },
    'write and give it up': () => {
      if (this.write()) {
        this.newest.delete(this.page!.text.value[0]);
        this.page!.editor.close();
      }
    },
    'leave the page': () => {
      this.page?.leave();
      this.page = undefined;
    },
    'the site says yes': () => this.answer('yes'),
    'the site says no': () => this.answer('no'),
    'the site keeps silent': () => {
      this.siteSays = undefined;
    },
    'ten seconds pass': () => vi.advanceTimersByTimeAsync(10_000),
  };

  /** Fails when a text is in the place of another one, or lost. */
  async play(names: StepName[]): Promise<void> {
    for (const name of names) {
      await this.steps[name]();
      await untilQuiet();
      this.checkPlaces();
    }
    await this.findAll();
  }

  private answer(says: 'yes' | 'no'): void {
    this.siteSays = says;
    this.hearSite.resolve();
    this.hearSite = Promise.withResolvers();
  }

  private async untilSiteAnswers(): Promise<void> {
    if (!this.siteSays) {
      await this.hearSite.promise;
    }
  }

  /** Opens a note in the form that is there, as forums do, or on a new page while another note is in that form. */
  private open(id?: string): void {
    if (this.page?.editor.state() !== 'closed') {
      this.steps['leave the page']();
    }
    this.page ??= this.makePage();
    const { page } = this;
    page.id = id;
    if (!id) {
      page.text.reset();
    }
    void page.editor.open('place', id);
  }

  /** Answers whether there is a form for it. */
  private write(): boolean {
    const { editor, text } = this.page ?? {};
    if (editor?.state() !== 'editing') {
      return false;
    }
    const note = text!.value[0] ?? String.fromCharCode(65 + this.notes++);
    const written = note + ++this.versions;
    text!.markAsDirty();
    text!.setValue(written);
    this.newest.set(note, written);

    return true;
  }

  private makePage() {
    const { work, siteId } = this;
    const injector = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const text = new FormControl('', { nonNullable: true });
    const makeEditor = () =>
      new CoreItemEditor({
        form: new FormGroup({ text }),
        work,
        sync: { component: 'test' },
        fill: (data) => ({ text: data.text }),
        save: (id, input, base) =>
          CoreOfflineSend.run(work, { siteId, id, data: { ...input, ...base } }).catch(
            () => undefined,
          ),
        read: async (id) => {
          await this.untilSiteAnswers();
          return { text: this.onSite.get(id), timemodified: 1 };
        },
      });
    const editor = runInInjectionContext(injector, makeEditor);

    return { editor, text, id: undefined as string | undefined, leave: () => injector.destroy() };
  }

  private checkPlaces(): void {
    const { editor, text, id } = this.page ?? {};
    if (id && editor!.state() === 'editing' && text!.value[0] !== 'A') {
      throw new Error(`"${text!.value}" is in the form of note A`);
    }
    const texts = [...this.onSite.values()];
    if (new Set(texts.map(([note]) => note)).size < texts.length) {
      throw new Error(`The site has a note twice: ${texts.join()}`);
    }
  }

  /** Looks for each text where people would find it: on the site, among what waits, and in the forms. */
  private async findAll(): Promise<void> {
    this.answer('yes');
    await vi.advanceTimersByTimeAsync(10_000);
    await untilQuiet();
    const waiting = await CoreOfflineSend.getEntries(this.work, this.siteId);
    const found = new Set([...this.onSite.values(), ...waiting.map(({ data }) => data.text)]);
    for (const id of [undefined, '1']) {
      this.steps['leave the page']();
      this.open(id);
      await untilQuiet();
      found.add(this.page!.text.value);
    }
    const lost = [...this.newest.values()].filter((text) => !found.has(text));
    if (lost.length) {
      throw new Error(`${lost} is lost`);
    }
  }
}

type StepName = keyof Player['steps'];

/** What happens one after the other, as often as somebody comes: one of each. */
const VISIT: StepName[][] = [
  ['begin a note', 'open note A'],
  ['write', 'write and save', 'write and give it up', 'leave the page'],
  ['the site says yes', 'the site says no', 'the site keeps silent', 'ten seconds pass'],
];
const VISITS = 4;
/** Few, since busy machines are slow. Whoever changes the editor looks for new faults with thousands. */
const CASES = 30;

/** Until all has happened that takes no time. */
async function untilQuiet(): Promise<void> {
  for (let turn = 0; turn < 3; turn++) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}

/** The same numbers in each run. */
function* numbersFrom(seed: number): Generator<number, never> {
  for (let number = seed; ;) {
    number = (number * 48_271) % 2_147_483_647;
    yield number;
  }
}

describe('people who use the editor of items in any way', () => {
  let siteId: string;

  /** Answers what went wrong. */
  async function play(steps: StepName[]): Promise<string | undefined> {
    const player = new Player(siteId);
    try {
      await player.play(steps);
      return undefined;
    } catch (error) {
      return (error as Error).message;
    } finally {
      player.steps['leave the page']();
    }
  }

  /** Leaves out all steps without which it goes wrong, too. */
  async function shorten(steps: StepName[]): Promise<StepName[]> {
    for (const at of steps.keys()) {
      const fewer = steps.toSpliced(at, 1);
      if (await play(fewer)) {
        return shorten(fewer);
      }
    }

    return steps;
  }

  afterEach(() => vi.useRealTimers());

  it('lose no text, and find each in its place', async () => {
    siteId = await new TestAccounts().signIn('https://school.example');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // With these, the first ten cases found each of the faults that were put in on trial.
    const numbers = numbersFrom(1612838824);
    for (let count = 0; count < CASES; count++) {
      const steps = Array.from({ length: VISITS * VISIT.length }, (_, at) => {
        const names = VISIT[at % VISIT.length];
        return names[numbers.next().value % names.length];
      });
      if (await play(steps)) {
        const fewest = await shorten(steps);
        throw new Error(`${await play(fewest)} after: ${fewest.join(', ')}`);
      }
    }
  });
});
