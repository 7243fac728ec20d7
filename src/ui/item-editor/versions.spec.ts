import type { CoreFormFile } from '@/services/files/file-helper';
import { nameOfFile } from '@/services/files/file-lists';
import type { KeptItemDraft } from './item-draft';
import {
  arrived,
  baseOf,
  draftOf,
  type Fields,
  forgotten,
  isChanged,
  type ItemVersions,
  leftOf,
  offered,
  opened,
  otherOf,
  putAside,
  saved,
  sent,
  switched,
  told,
  typed,
  versionsOf,
} from './versions';

/*
 * Somebody and others change an item in any order, while pages die and answers get lost. The cases are the same in each run, and
 * a failure names the fewest steps that lead to it. Others write "theirs3", and the person writes "own4".
 */

/** Whoever changes a rule looks for new faults with a million. */
const CASES = 5000;

type Item = Fields & { title: string; text: string; files: CoreFormFile[] };

interface Sent extends Item {
  data: ReturnType<typeof baseOf> & { formerFiles?: CoreFormFile[] };
}

const fileOnSite = (filename: string) =>
  ({ filename, fileurl: `https://school.example/${filename}`, timemodified: 1 }) as CoreFormFile;

class Player {
  private count = 0;
  private site = { title: 'theirs0', text: 'theirs0', files: [] as CoreFormFile[] };
  private time = 1;
  private editid = 'theirs';
  private item?: ItemVersions;
  private draft?: KeptItemDraft<Item>;
  private waiting?: Sent & { isUncertain: boolean };
  private lastEditId?: string;
  private readonly everOnSite = new Set(['theirs0']);
  /** What has stood before the person's eyes. */
  private readonly seen = new Set<unknown>();
  /** What must not get lost: the newest text in each field, until somebody gives it up. */
  private readonly newest = new Map<'title' | 'text', string>();
  /** The files that are away for good; and those that may be away. */
  private readonly takenOut = new Set<string>();
  private readonly mayGo = new Set<string>();

  constructor(private readonly random: () => number) {}

  readonly steps: Record<string, () => void> = {
    'open the page': () => this.open(true),
    'open it on a slow site': () => this.open(false),
    'the site tells': () => this.change((item) => told(item, this.told)),
    'write a text': () => this.write('text'),
    'write a title': () => this.write('title'),
    'write the same again': () =>
      this.change((item) => typed(item, item.shown, [...item.decided, 'text'])),
    'add a file': () => {
      const name = `own${++this.count}`;
      this.putFiles((files) => [...files, { name, fullPath: `tmp/${name}` }]);
    },
    'take a file out': () => {
      const at = Math.floor(this.random() * this.files.length);
      this.putFiles((files) => {
        files.slice(at, at + 1).forEach((file) => this.takeOut(nameOfFile(file)));
        return files.toSpliced(at, 1);
      });
    },
    'others write a text': () => this.others({ text: `theirs${++this.count}` }),
    'others write a title': () => this.others({ title: `theirs${++this.count}` }),
    'others add a file': () =>
      this.others({ files: [...this.site.files, fileOnSite(`theirs${++this.count}`)] }),
    'others take a file out': () => {
      const [file, ...files] = this.site.files;
      // Where an answer got lost, nobody can tell that from a file that has never arrived.
      if (file && nameOfFile(file).startsWith('theirs')) {
        this.takeOut(nameOfFile(file));
      }
      this.others({ files });
    },
    switch: () => {
      // Until a slow site has told what stands there without the draft, people can't have that.
      if (this.item && otherOf(this.item) && !this.item.isAwaited) {
        const former = this.files.map(nameOfFile);
        this.change((item) => switched(item, ++this.count));
        const now = this.files.map(nameOfFile);
        // Whoever chooses a version chooses its files, too.
        [...now, ...former].forEach((name) => this.mayGo.add(name));
        now.forEach((name) => this.takenOut.delete(name));
      }
    },
    'forget the draft': () => {
      const other = this.item && otherOf(this.item);
      if (other?.kind === 'draft') {
        this.giveUp(other.input);
        this.change(forgotten);
      }
    },
    'the page dies': () => {
      this.item = undefined;
    },
    save: () => this.save('answers'),
    'save without a connection': () => this.save('away'),
    'save, and the answer gets lost': () => this.save('loses'),
    'save on a full device, and the answer gets lost': () =>
      // What waits already is another matter: `CoreOfflineSend` holds it back.
      !this.waiting && this.save('loses', false),
    'what waits is sent': () => this.sendWaiting(),
  };

  play(names: string[]): void {
    for (const name of names) {
      this.steps[name]();
      this.look();
    }
  }

  private get files(): CoreFormFile[] {
    return this.item?.shown.files ?? [];
  }

  private get told() {
    return { ...this.site, timemodified: this.time };
  }

  private change(event: (item: ItemVersions) => ItemVersions): void {
    if (!this.item) {
      return;
    }
    this.item = event(this.item);
    if (isChanged(this.item)) {
      this.draft = { id: '1', time: ++this.count, ...draftOf(this.item) };
    } else if (!this.item.aside) {
      this.draft = undefined;
    }
  }

  private write(name: 'title' | 'text'): void {
    const written = `own${++this.count}`;
    this.change((item) => typed(item, { ...item.shown, [name]: written }, item.decided));
    if (this.item) {
      this.newest.set(name, written);
    }
  }

  private putFiles(change: (files: CoreFormFile[]) => CoreFormFile[]): void {
    this.change((item) => typed(item, { ...item.shown, files: change(this.files) }, item.decided));
  }

  private takeOut(name: string): void {
    this.takenOut.add(name);
    this.mayGo.add(name);
  }

  private others(change: Partial<Item>): void {
    Object.assign(this.site, change);
    this.time++;
    this.editid = 'theirs';
    this.noteSite();
  }

  private noteSite(): void {
    this.everOnSite.add(this.site.title).add(this.site.text);
  }

  private open(isQuick: boolean): void {
    if (this.item) {
      return;
    }
    const { waiting, draft } = this;
    const onSite = isQuick || !(waiting ?? draft) ? this.told : undefined;
    if (!onSite) {
      // Nobody knows yet which of their files others have taken out.
      this.takenOut.forEach((name) => name.startsWith('theirs') && this.takenOut.delete(name));
    }
    const { title, text, files } = { ...onSite, ...waiting };
    const input = { ...(title && { title, text }), files: files ?? [] };
    this.item = versionsOf({ title: '', text: '', files: [] });
    this.change((item) => {
      const next = opened(item, {
        editid: (draft?.base.editid !== '' && this.lastEditId) || `own${++this.count}`,
        ...{ input, onSite, draft, waiting },
        isStored: !!waiting,
        isAwaited: !waiting && !onSite,
      });
      return draft ? offered(next, draft, false) : next;
    });
    if (this.item.aside || !draft) {
      // Nobody has decided in this form.
      this.files.forEach((file) => this.takenOut.delete(nameOfFile(file)));
    }
  }

  private save(site: 'answers' | 'away' | 'loses', canStore = true): void {
    const { item } = this;
    if (!item || !(isChanged(item) || item.isStored)) {
      return;
    }
    const leaving = sent(item);
    const { shown, formerFiles } = item;
    const work = { ...(shown as Item), data: { ...baseOf(leaving), formerFiles } };
    const isTaken = site !== 'away' && this.take(work);
    if (site === 'answers' && !isTaken) {
      // The site has refused it.
      this.change(() => told(item, this.told));
    } else if (site === 'answers' || canStore) {
      const isStored = site !== 'answers';
      this.waiting = isStored ? { ...work, isUncertain: site === 'loses' } : undefined;
      const next = saved(leaving, shown, isStored);
      // Whoever saves one of two versions gives up the other.
      this.giveUp(otherOf(item)?.input ?? {});
      this.giveUp(item.draftTime ? item.filled : {});
      const left = leftOf(next);
      this.draft = left && { id: '1', time: ++this.count, ...left };
      this.change(() => next);
    } else {
      this.change(() => leaving);
    }
  }

  private sendWaiting(): void {
    const { waiting, item } = this;
    const isInUse = item?.isStored && isChanged(item);
    if (waiting && !isInUse && this.take(waiting)) {
      this.waiting = undefined;
      this.change((former) => told(former.isStored ? arrived(former) : former, this.told));
    }
  }

  /** Answers whether the site takes it. */
  private take({ data, title, text, files }: Sent): boolean {
    if (this.time > data.timemodified && this.editid !== data.editid) {
      return false;
    }
    const fields = { title, text };
    for (const name of ['title', 'text'] as const) {
      const former = this.site[name];
      if (former !== fields[name] && !this.seen.has(former)) {
        throw new Error(`"${fields[name]}" overwrites "${former}" unseen`);
      }
    }
    const sentFiles = data.hasSameFiles ? this.site.files : files;
    const names = sentFiles.map(nameOfFile);
    const lost = this.site.files.map(nameOfFile).filter((name) => !names.includes(name));
    const gone = lost.filter((name) => !this.mayGo.has(name));
    if (gone.length) {
      throw new Error(`The file ${gone} is lost`);
    }
    if (new Set(names).size < names.length) {
      throw new Error(`A file is there twice: ${names}`);
    }
    const back = names.filter((name) => this.takenOut.has(name));
    // What waits may be older than that.
    if (back.length && !this.waiting) {
      throw new Error(`The file ${back} is back`);
    }
    this.site = { ...fields, files: names.map(fileOnSite) };
    this.time++;
    this.editid = data.editid;
    this.lastEditId = data.editid;
    this.noteSite();

    return true;
  }

  private giveUp(input: Fields): void {
    for (const name of ['title', 'text'] as const) {
      if (this.newest.get(name) === input[name]) {
        this.newest.delete(name);
      }
    }
  }

  /** Fails when something is lost that the person has written. */
  private look(): void {
    const versions: (Fields | undefined)[] = [this.item?.shown, this.waiting];
    for (let aside = this.item?.aside; aside; aside = aside.aside) {
      versions.push(aside.input);
    }
    versions.push(this.draft?.input);
    for (let aside = this.draft?.aside; aside; aside = aside.aside) {
      versions.push(aside.input);
    }
    for (const [name, text] of this.newest) {
      if (!this.everOnSite.has(text) && !versions.some((version) => version?.[name] === text)) {
        throw new Error(`"${text}" is lost`);
      }
    }
    for (const version of this.item ? [this.item.shown, otherOf(this.item)?.input] : []) {
      this.seen.add(version?.title).add(version?.text);
    }
  }
}

/** The same numbers in each run, between 0 and 1. */
function randomFrom(seed: number): () => number {
  let number = seed;

  return () => (number = (number * 48_271) % 2_147_483_647) / 2_147_483_647;
}

function findFault(from: number, cases: number, length = 12): string | undefined {
  const names = Object.keys(new Player(Math.random).steps);
  const play = (steps: string[], seed: number) => {
    try {
      new Player(randomFrom(seed)).play(steps);
      return undefined;
    } catch (error) {
      return (error as Error).message;
    }
  };
  for (let seed = from; seed < from + cases; seed++) {
    const random = randomFrom(seed);
    random();
    // Each time, some things happen more often than others.
    const often = names.flatMap((name) => Array<string>(Math.floor(random() * 4)).fill(name));
    let steps = ['open the page'].concat(
      Array.from({ length }, () => often[Math.floor(random() * often.length)]),
    );
    if (play(steps, seed)) {
      for (let at = 0; at < steps.length;) {
        const fewer = steps.toSpliced(at, 1);
        [steps, at] = play(fewer, seed) ? [fewer, 0] : [steps, at + 1];
      }
      return `${play(steps, seed)} after: ${steps.join(', ')} (${seed})`;
    }
  }

  return undefined;
}

it('loses nothing that people write, whatever happens in which order', () => {
  expect(findFault(1, CASES)).toBeUndefined();
});

it('brings a draft into the form as if it had been there when others changed the item', () => {
  const [crab, net] = ['crab', 'net'].map(fileOnSite);
  const filled = { title: 'Beach', text: 'Sand', files: [] as CoreFormFile[], fileFields: [0] };
  const written = { ...filled, text: 'Crabs', files: [net], fileFields: [6] };
  const editid = 'own';
  const draft = draftOf(
    typed({ ...versionsOf(filled), base: { timemodified: 1, editid } }, written),
  );
  const theirs = { ...filled, title: 'Shore', files: [crab], fileFields: [5] };
  const found = { editid, input: theirs, onSite: { ...theirs, timemodified: 2 } };
  const item = opened(versionsOf({ title: '', text: '', files: [], fileFields: [] }), found);

  // What stood in the form before, and was decided there, counts no more.
  const before = typed(item, { ...item.shown, title: 'Coast' }, ['title']);
  const back = switched(offered(before, { id: '1', time: 1, ...draft }, false), 2);
  expect(back.shown).toEqual({ ...written, title: 'Shore' });
  // Saving takes away their file.
  expect(otherOf(back)?.kind).toBe('changed');
});

it('has nothing left to save once a file was replaced in a form that stays', () => {
  let item = opened(versionsOf({ files: [] }), {
    editid: 'own',
    onSite: { files: [], timemodified: 1 },
  });
  for (const [at, name] of ['crab', 'eel'].entries()) {
    const shown = { files: [{ name, fullPath: `tmp/${name}` }] };
    item = saved(sent(typed(item, shown)), shown, false);
    item = told(item, { files: [fileOnSite(name)], timemodified: at + 2 });
    expect(isChanged(item)).toBe(false);
  }
});

it('has no file in a draft that the site has lost by what was saved since', () => {
  const there = { text: 'Sand', files: [fileOnSite('crab')] };
  const blank = versionsOf({ text: '', files: [] });
  const item = opened(blank, {
    editid: 'own',
    input: there,
    onSite: { ...there, timemodified: 1 },
  });
  const { aside } = putAside(typed(item, { ...there, text: 'Eels' }), 1);
  const written = { text: 'Crabs', files: [] };
  const left = leftOf({ ...saved(sent(typed(item, written)), written, false), aside })!;

  const onSite = { ...written, timemodified: 2 };
  const next = opened(blank, { editid: 'own', input: written, onSite });
  const other = otherOf(offered(next, { id: '1', time: 1, ...left }, false));
  expect(other?.input).toEqual({ text: 'Eels', files: [] });
});

it('takes the files of several fields over from the site only where nobody has changed them', () => {
  const [crab, fish, hat] = ['crab', 'fish', 'hat'].map(fileOnSite);
  const item = { ...versionsOf({ files: [crab], fileFields: [5] }), formerFiles: [crab] };
  const newer = { files: [crab, fish], fileFields: [5, 6], timemodified: 1 };
  expect(told(item, newer).shown).toMatchObject({ files: [crab, fish], fileFields: [5, 6] });

  const changed = { files: [hat], fileFields: [5] };
  const overtaken = told(typed(item, changed, []), newer);
  expect(overtaken.shown).toEqual(changed);
  expect(otherOf(overtaken)).toMatchObject({ kind: 'changed', input: newer });
});
