import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, FormGroup } from '@angular/forms';
import { EMPTY } from 'rxjs';

import { beginTurn, endTurn } from '@/platform/tab-turn';
import { CORE_DB_CONNECTION, CoreDb } from '@/services/db/db';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToastsService } from '@/services/dialogs/toasts';
import { CoreWSError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type { SiteFunction } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { itemWork } from '@/services/sync/item-work';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreSync, unsentMark } from '@/services/sync/sync';
import { CoreSyncBaseProvider } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { findBegun, forgetBegun, ItemDraftKeeper, moveBegun, readBegun } from './item-draft';
import { CoreItemEditor } from './item-editor';
import { CoreMessageBox } from './message-box';

declare global {
  interface SiteFunctions {
    test_note_add: SiteFunction<{ text: string; attachmentsid?: number }, { id: number }>;
    test_note_update: SiteFunction<
      { text: string; attachmentsid?: number; id: number } & SiteChangeBase,
      { id: number }
    >;
  }
}

interface Note extends Partial<SiteChangeBase> {
  text: string;
}

const url = 'https://school.example';

describe('the editor of items', () => {
  /** What the site has made of each id. */
  let onSite: Record<string, string>;
  /** How the site meets the next notes: it takes them, refuses them, or can't be reached. */
  let answer: 'takes' | 'refuses' | 'away';
  let timeOnSite: number;
  /** Until when the site tells nothing. */
  let silence: Promise<void>;
  /** By which the site tells a change of one's own from those of others, for each time that something was saved. */
  let edits: string[];
  let accounts: TestAccounts;
  let siteId: string;
  /** What ends the pages that are still open. Else their input would keep back other tests. */
  const open = new Set<() => void>();

  const NOTE: CoreOfflineWork<Note, { id: string }> = {
    name: 'test_note',
    getItemId: ({ id }) => id,
    async send({ id, data }) {
      if (answer !== 'takes') {
        throw answer === 'refuses'
          ? new CoreWSError({ message: 'No.', errorcode: 'nopermissions' })
          : new Error('lost');
      }
      onSite[id] = data.text;
      return { id: /^site/.test(id) ? id : `site ${id}` };
    },
  };

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn(url);
    onSite = {};
    timeOnSite = 1;
    edits = [];
    answer = 'takes';
    silence = Promise.resolve();
  });

  afterEach(() => open.forEach((die) => die()));

  class NoteSync extends CoreSyncBaseProvider {
    canSave = async () => answer !== 'refuses';
    syncPlace = () => this.syncItem('place', siteId, [NOTE]);
  }
  const sync = new NoteSync('test');

  /** A page with an editor. It goes without a word, as with a browser that dies. */
  function openPage({ canRead = false, id = '', opensByItself = false, isSingle = false } = {}) {
    const injector = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const text = new FormControl('', { nonNullable: true });
    const setValue = text.setValue.bind(text);
    // What a test sets, somebody has typed. The form itself passes options.
    text.setValue = (value, options) => {
      if (!options) {
        text.markAsDirty();
      }
      setValue(value, options);
    };
    const editor = runInInjectionContext(
      injector,
      () =>
        new CoreItemEditor({
          form: new FormGroup({ text }),
          work: NOTE,
          sync,
          createId: () => id || crypto.randomUUID(),
          ...{ opensByItself, isSingle },
          fill: (data) => ({ text: data.text }),
          save: (id, input, base) => {
            edits.push(base.editid);
            const data = { ...input, ...base };
            return CoreOfflineSend.run(NOTE, { siteId, id, data }).catch(() => undefined);
          },
          read: canRead
            ? async (id, readingStrategy) => {
                await (readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST || silence);
                return { text: onSite[id], timemodified: timeOnSite };
              }
            : undefined,
        }),
    );

    const die = () => {
      open.delete(die);
      injector.destroy();
    };
    open.add(die);

    return { editor, text, die };
  }

  /** The site is silent to the next note, until the test wants to have its answer. */
  function keepSilent() {
    const [begun, ending] = [0, 1].map(() => Promise.withResolvers<void>());
    const { send } = NOTE;
    vi.spyOn(NOTE, 'send').mockImplementationOnce(async (note) => {
      begun.resolve();
      await ending.promise;
      return send(note);
    });

    return { begun: begun.promise, end: ending.resolve };
  }

  /** Somebody changes a new note that waits, and saves nothing: then it is sent as it was. */
  async function changeWhatIsSent() {
    const first = openPage({ id: 'new' });
    await first.editor.open('place');
    first.text.setValue('Crabs');
    answer = 'away';
    await first.editor.save();
    first.die();
    const second = openPage();
    await second.editor.open('place', 'new');
    second.text.setValue('Crabs and eels');
    second.die();
    answer = 'takes';
    const [entry] = await CoreOfflineSend.getEntries(NOTE, siteId);
    await CoreOfflineSend.sendStored(NOTE, siteId, entry);
  }

  it('brings back what was never saved, and nothing that was', async () => {
    const first = openPage();
    await first.editor.open('place');
    first.text.setValue('Crabs');
    first.die();

    const second = openPage();
    await second.editor.open('place');
    expect(second.text.value).toBe('Crabs');
    expect(second.editor.id()).toBe(first.editor.id());
    answer = 'refuses';
    expect(await second.editor.save()).toBeUndefined();
    expect(second.text.value).toBe('Crabs');
    answer = 'takes';
    // The page dies before it hears that the note was saved.
    const { id } = second.editor;
    await CoreOfflineSend.run(NOTE, { siteId, id: id(), data: { text: 'Crabs' } });
    second.die();

    const third = openPage();
    await third.editor.open('place');
    expect(third.text.value).toBe('');
    expect(Object.values(onSite)).toEqual(['Crabs']);
  });

  it('opens what waits while another one is on its way to a silent site, and keeps it here', async () => {
    for (const id of ['first', 'second']) {
      const toSend = { siteId, id, group: 'place', data: { text: id }, canSend: false };
      await CoreOfflineSend.run(NOTE, toSend);
    }
    const { promise: silence, resolve: endSilence } = Promise.withResolvers<void>();
    const send = vi.spyOn(NOTE, 'send').mockImplementationOnce(async ({ id }) => {
      await silence;
      return { id };
    });
    const syncing = sync.syncPlace();
    await vi.waitUntil(() => send.mock.calls.length);

    const { editor, text } = openPage();
    await editor.open('place', 'second');
    expect(text.value).toBe('second');
    endSilence();
    await syncing;
    expect(send).toHaveBeenCalledTimes(1);
  });

  it.each([
    ['a new item', undefined, ''],
    ['what the site has', 'site 1', 'Sand'],
  ])('keeps what is written in %s before it is known what was begun', async (_, id, former) => {
    onSite = { 'site 1': 'Sand' };
    const writeAtOnce = async (text: string) => {
      const page = openPage({ canRead: true });
      const opening = page.editor.open('place', id);
      page.text.setValue(text);
      await opening;
      expect(page.text.value).toBe(text);
      expect(page.editor.isChanged()).toBe(true);
      return page;
    };
    (await writeAtOnce('Crabs')).die();
    const { editor, text, die } = await writeAtOnce('Eels');
    // People can have either, also in the next browser.
    expect(editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Crabs' } });
    editor.switch();
    expect(text.value).toBe('Crabs');
    die();

    const next = openPage({ canRead: true });
    await next.editor.open('place', id);
    expect(next.text.value).toBe('Crabs');
    expect(next.editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Eels' } });
    next.editor.switch();
    next.editor.forgetDraft();
    next.text.setValue(former);
    expect(next.editor.isChanged()).toBe(false);
  });

  it.each([undefined, 'site 1'])(
    'leaves what was begun as it is when its page goes too early (%s)',
    async (id) => {
      onSite = { 'site 1': 'Sand' };
      const first = openPage({ canRead: true });
      await first.editor.open('place', id);
      first.text.setValue('Crabs');
      first.die();

      const second = openPage({ canRead: true });
      const opening = second.editor.open('place', id);
      second.die();
      await opening;
      const third = openPage({ canRead: true });
      await third.editor.open('place', id);
      expect(third.text.value).toBe('Crabs');
    },
  );

  it('sends nothing of the next item when the last one was to be saved again', async () => {
    onSite = { 'site 1': 'Sand' };
    const { editor, text } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    text.setValue('Crabs');
    const { promise, resolve: endSilence } = Promise.withResolvers<void>();
    silence = promise;
    answer = 'refuses';
    void editor.save();
    await vi.waitFor(() => expect(editor.state()).toBe('editing'));
    const saving = editor.save();
    editor.close();
    answer = 'takes';
    await editor.open('place');
    text.setValue('Ee');
    endSilence();
    await saving;
    expect(onSite).toEqual({ 'site 1': 'Sand' });
  });

  it('brings back nothing that was typed and given up while its form was opening', async () => {
    vi.spyOn(CoreDomUtils, 'showLeaveConfirm').mockResolvedValue(undefined);
    const { editor, text, die } = openPage();
    const opening = editor.open('place');
    text.setValue('Crabs');
    await editor.canLeave();
    die();
    await opening;

    const next = openPage();
    await next.editor.open('place');
    expect(next.text.value).toBe('');
  });

  it.each(['takes', 'refuses'] as const)(
    'loses nothing when somebody begins the next item before the site %s the last one',
    async (state) => {
      const { begun: isAsked, end: endSilence } = keepSilent();
      const first = openPage();
      await first.editor.open('place');
      first.text.setValue('Crabs');
      const saving = first.editor.save();
      await isAsked;
      first.die();

      const second = openPage();
      await second.editor.open('place');
      second.text.setValue('Eels');
      answer = state;
      endSilence();
      await saving;
      const refused = await CoreOfflineSend.getEntries(NOTE, siteId);
      expect([...Object.values(onSite), ...refused.map(({ data }) => data.text)]).toEqual([
        'Crabs',
      ]);
      expect(await findBegun([NOTE], siteId, 'place')).toEqual([]);
      second.die();
      const third = openPage();
      await third.editor.open('place');
      expect(third.text.value).toBe('Eels');
    },
  );

  it('brings back what the site has refused once its page had gone', async () => {
    const { begun, end } = keepSilent();
    const { editor, text, die } = openPage();
    await editor.open('place');
    text.setValue('Crabs');
    const saving = editor.save();
    await begun;
    die();
    answer = 'refuses';
    end();
    await saving;

    const next = openPage();
    await next.editor.open('place');
    expect(next.text.value).toBe('Crabs');
    expect(await CoreOfflineSend.getEntries(NOTE, siteId)).toEqual([]);
  });

  it('keeps what the site refuses just as somebody opens it again', async () => {
    onSite = { 'site 1': 'Sand' };
    const { begun, end } = keepSilent();
    const first = openPage({ canRead: true });
    await first.editor.open('place', 'site 1');
    first.text.setValue('Crabs');
    const saving = first.editor.save();
    await begun;
    first.die();

    const second = openPage({ canRead: true });
    const opening = second.editor.open('place', 'site 1');
    answer = 'refuses';
    end();
    await Promise.all([saving, opening]);
    second.die();
    const third = openPage({ canRead: true });
    await third.editor.open('place', 'site 1');
    expect([third.text.value, third.editor.problem()]).toEqual(['Crabs', 'No.']);
  });

  it('keeps what the site refuses once another tab may have begun the next item', async () => {
    const { begun, end } = keepSilent();
    const { editor, text } = openPage();
    await editor.open('place');
    text.setValue('Crabs');
    const saving = editor.save();
    await begun;
    endTurn();
    beginTurn();
    answer = 'refuses';
    end();
    await saving;
    expect(await CoreOfflineSend.getEntries(NOTE, siteId)).toMatchObject([
      { data: { text: 'Crabs' }, problem: 'No.' },
    ]);
  });

  it('has what waits sent while its form stays open, until somebody changes it there', async () => {
    const sendIt = async () => {
      const [entry] = await CoreOfflineSend.getEntries(NOTE, siteId);
      const send = () => CoreOfflineSend.sendStored(NOTE, siteId, entry);
      const mark = unsentMark(NOTE, 'site 1');
      return CoreSync.runUnlessBlocked('test', mark, siteId, () => send().catch(() => 'refused'));
    };
    onSite = { 'site 1': 'Sand' };
    answer = 'away';
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    text.setValue('Crabs');
    await editor.save();
    expect(editor.isStored()).toBe(true);
    text.setValue('Crabs and eels');
    expect(await sendIt()).toBeUndefined();
    text.setValue('Crabs');

    answer = 'refuses';
    expect(await sendIt()).toBe('refused');
    await vi.waitFor(() => expect(editor.problem()).toBe('No.'));
    answer = 'takes';
    timeOnSite = 2;
    const sending = sendIt();
    await vi.waitFor(() => expect(onSite).toEqual({ 'site 1': 'Crabs' }));
    // Somebody goes on while it is on its way.
    text.setValue('Crabs and rays');
    expect(await sending).toBeTruthy();
    await vi.waitFor(() => expect(editor.isStored()).toBe(false));
    expect(text.value).toBe('Crabs and rays');
    expect(editor.other()).toBeUndefined();
    await editor.save();
    expect(onSite).toEqual({ 'site 1': 'Crabs and rays' });
    expect(edits[1]).toBe(edits[0]);
  });

  it('corrects at once what was saved in a form that stays, before the site tells of it', async () => {
    onSite = { 'site 1': 'Sand' };
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    text.setValue('Crabs');
    const silent = Promise.withResolvers<void>();
    silence = silent.promise;
    await editor.save();
    expect(editor.isChanged()).toBe(false);
    text.setValue('Eels');
    await editor.save();
    expect(onSite).toEqual({ 'site 1': 'Eels' });
    expect(edits[1]).toBe(edits[0]);

    // Somebody else has changed it meanwhile.
    onSite = { 'site 1': 'Mud' };
    timeOnSite = 2;
    text.setValue('Rays');
    silent.resolve();
    await vi.waitFor(() => expect(editor.other()).toMatchObject({ input: { text: 'Mud' } }));
    expect(text.value).toBe('Rays');
  });

  it('changes no field that somebody is about to type over', async () => {
    onSite = { 'site 1': '9' };
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    const form = document.createElement('form');
    const field = form.appendChild(document.createElement('input'));
    document.body.append(form);
    editor.element = form;
    const others = async (grade: string) => {
      onSite = { 'site 1': grade };
      timeOnSite++;
      await editor.look();
    };

    field.focus();
    await others('7');
    expect(text.value).toBe('9');
    // A phone's keyboard closes, which leaves the focus in the field.
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android Mobile');
    for (const height of [400, 800]) {
      vi.stubGlobal('innerHeight', height);
      window.dispatchEvent(new Event('resize'));
    }
    expect(document.activeElement).not.toBe(field);
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
    editor.touch();
    await vi.waitFor(() => expect(text.value).toBe('7'));

    field.focus();
    await others('8');
    text.setValue('6');
    editor.touch(field);
    await vi.waitFor(() => expect(editor.other()).toMatchObject({ input: { text: '8' } }));
    expect(text.value).toBe('6');
    form.remove();
  });

  it('brings back nothing that was given up, when the site answers after its page has gone', async () => {
    onSite = { 'site 1': '9' };
    const { editor, text, die } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    text.setValue('6');
    const others = (grade: string) => {
      onSite = { 'site 1': grade };
      timeOnSite++;
      return editor.look();
    };
    await others('7');
    let answerNow!: () => void;
    silence = new Promise((resolve) => (answerNow = resolve));
    const late = others('8');
    vi.spyOn(CoreDomUtils, 'showLeaveConfirm').mockResolvedValue(undefined);
    await editor.canLeave();
    die();
    answerNow();
    await late;

    const next = openPage({ canRead: true });
    await next.editor.open('place', 'site 1');
    expect(next.text.value).toBe('8');
    expect(next.editor.other()).toBeUndefined();
  });

  it('keeps what somebody has written while they look at the newer version of somebody else', async () => {
    onSite = { 'site 1': 'Sand' };
    const first = openPage({ canRead: true });
    await first.editor.open('place', 'site 1');
    first.text.setValue('Crabs');
    [onSite['site 1'], timeOnSite] = ['Stones', 2];
    await first.editor.look();
    first.editor.switch();
    expect(first.text.value).toBe('Stones');
    first.die();

    const { editor, text } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    expect([text.value, editor.other()?.input.text].sort()).toEqual(['Crabs', 'Stones']);
  });

  it.each(['before', 'after'])(
    'has what stands there without the draft when people ask for it %s a slow site tells it',
    async (moment) => {
      onSite = { 'site 1': 'Sand' };
      const first = openPage({ canRead: true });
      await first.editor.open('place', 'site 1');
      first.text.setValue('Crabs');
      first.die();
      const { promise, resolve: endSilence } = Promise.withResolvers<void>();
      silence = promise;
      vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
      const { editor, text, die } = openPage({ canRead: true });
      await editor.open('place', 'site 1');
      expect([text.value, editor.isAwaited()]).toEqual(['Crabs', true]);
      if (moment === 'before') {
        editor.switch();
      }
      endSilence();
      await vi.waitFor(() => expect(editor.isAwaited()).toBe(false));
      if (moment === 'after') {
        editor.switch();
      }
      expect([text.value, editor.isChanged()]).toEqual(['Sand', false]);
      expect(editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Crabs' } });

      // What they have only put aside also outlives the page.
      die();
      const next = openPage({ canRead: true });
      await next.editor.open('place', 'site 1');
      expect(next.text.value).toBe('Crabs');
    },
  );

  it('saves what is written in the item that was opened last, though the site tells of the former one later', async () => {
    onSite = { 'site 1': 'Sand', 'site 2': 'Mud' };
    const { editor, text } = openPage({ canRead: true });
    const [asked, silent] = [0, 1].map(() => Promise.withResolvers<void>());
    const then = (goOn: () => void) => {
      asked.resolve();
      void silent.promise.then(goOn);
    };
    silence = { then } as Promise<void>;
    const former = editor.open('place', 'site 1');
    await asked.promise;
    editor.close();
    silence = Promise.resolve();
    await editor.open('place', 'site 2');
    text.setValue('Crabs');
    silent.resolve();
    await former;
    await editor.save();
    expect(onSite).toEqual({ 'site 1': 'Sand', 'site 2': 'Crabs' });
  });

  it('keeps an older draft though others change the item, too', async () => {
    onSite = { 'site 1': 'Sand' };
    const first = openPage({ canRead: true });
    await first.editor.open('place', 'site 1');
    first.text.setValue('Crabs');
    first.die();
    const second = openPage({ canRead: true });
    const opening = second.editor.open('place', 'site 1');
    second.text.setValue('Eels');
    await opening;
    [onSite['site 1'], timeOnSite] = ['Stones', 2];
    await second.editor.look();
    expect(second.editor.other()).toMatchObject({ kind: 'changed', input: { text: 'Stones' } });
    second.text.setValue('Eels and rays');
    second.die();

    const { editor, text, die } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    expect(text.value).toBe('Eels and rays');
    expect(editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Crabs' } });

    // Of two drafts, only the one that somebody gives up goes.
    editor.setAside();
    editor.forgetDraft();
    die();
    const last = openPage({ canRead: true });
    await last.editor.open('place', 'site 1');
    expect(last.text.value).toBe('Stones');
    expect(last.editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Crabs' } });
  });

  it('shows the newest draft of what waits, though others have changed the item since', async () => {
    onSite = { 'site 1': 'Sand' };
    const first = openPage({ canRead: true });
    await first.editor.open('place', 'site 1');
    first.text.setValue('Crabs');
    answer = 'away';
    await first.editor.save();
    first.die();
    const second = openPage({ canRead: true });
    await second.editor.open('place', 'site 1');
    second.text.setValue('Crabs and eels');
    second.die();
    [onSite['site 1'], timeOnSite] = ['Stones', 2];

    const { editor, text } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    expect(text.value).toBe('Crabs and eels');
    expect(editor.other()).toMatchObject({ kind: 'changed', input: { text: 'Stones' } });
  });

  describe('with several fields', () => {
    /** Opens an item of which the site tells this. */
    async function openFields(told: { timemodified: number } & Record<string, unknown>) {
      const { timemodified: _, ...fields } = told;
      const controls = Object.keys(fields).map((name) => [name, new FormControl<unknown>(null)]);
      const form = new FormGroup<Record<string, FormControl<unknown>>>(
        Object.fromEntries(controls),
      );
      const injector = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
      const die = () => {
        open.delete(die);
        injector.destroy();
      };
      open.add(die);
      const items = { form, work: NOTE, sync, fill: () => undefined, save: async () => undefined };
      const editor = runInInjectionContext(
        injector,
        () => new CoreItemEditor({ ...items, read: async () => ({ ...told }) }),
      );
      await editor.open('place', 'site 1');

      return { editor, form, die };
    }

    it('has the end of an event that the site tells, though it moves with the beginning', async () => {
      const told = { start: 10, end: 12, timemodified: 1 };
      const { editor, form } = await openFields(told);
      const { start, end } = form.controls;
      start.valueChanges.subscribe((time) => end.setValue(Number(time) + 2));
      Object.assign(told, { start: 11, timemodified: 2 });
      await editor.look();
      expect(form.value).toEqual({ start: 11, end: 12 });
    });

    it('leaves in a draft what others have written beside it, once the form has that', async () => {
      const told = { title: 'Beach', text: 'Sand', timemodified: 1 };
      const first = await openFields(told);
      first.form.patchValue({ text: 'Crabs' });
      Object.assign(told, { title: 'Shore', timemodified: 2 });
      await first.editor.look();
      first.die();

      const { editor, form } = await openFields(told);
      editor.switch();
      expect(form.value).toEqual({ title: 'Shore', text: 'Crabs' });
    });
  });

  it('leaves a value that somebody has typed again as it was, and can send it', async () => {
    onSite = { 'site 1': '7' };
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    text.markAsDirty();
    onSite = { 'site 1': '9' };
    timeOnSite++;
    await editor.look();
    expect(text.value).toBe('7');
    expect(editor.other()).toMatchObject({ kind: 'changed', input: { text: '9' } });
    expect(editor.isChanged()).toBe(true);
    await editor.save();
    expect(onSite['site 1']).toBe('7');
  });

  it('follows the site again once somebody has taken over what others have written', async () => {
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    onSite = { 'site 1': '7' };
    await editor.open('place', 'site 1');
    text.setValue('6');
    const others = (grade: string) => {
      onSite = { 'site 1': grade };
      timeOnSite++;
      return editor.look();
    };
    await others('9');
    editor.switch();
    await others('8');
    expect(text.value).toBe('8');
    expect(editor.isChanged()).toBe(false);
  });

  it('has nothing of what was written before in the form of the next item', async () => {
    onSite = { 'site 1': 'Sand' };
    const { editor, text } = openPage({ canRead: true });
    await editor.open('place');
    text.setValue('Crabs');
    await editor.save();
    await editor.open('place', 'site 1');
    expect(text.value).toBe('Sand');
    expect(editor.isChanged()).toBe(false);
  });

  it('shows what others have written to whoever saves again right after a refusal', async () => {
    onSite = { 'site 1': '7' };
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    text.setValue('6');
    onSite = { 'site 1': '9' };
    timeOnSite++;
    answer = 'refuses';
    const { promise, resolve } = Promise.withResolvers<void>();
    silence = promise;
    const refused = editor.save();
    await vi.waitFor(() => expect([edits.length, editor.state()]).toEqual([1, 'editing']));
    const again = editor.save();
    resolve();
    await Promise.all([refused, again]);
    expect(editor.other()).toMatchObject({ kind: 'changed', input: { text: '9' } });
    expect(edits).toHaveLength(1);
    answer = 'takes';
    await editor.save();
    expect(onSite['site 1']).toBe('6');
  });

  it('has what the site had as soon as a change is given up in a form that stays', async () => {
    onSite = { 'site 1': 'Sand' };
    const { editor, text } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    answer = 'away';
    text.setValue('Crabs');
    await editor.save();
    silence = new Promise(() => {});
    vi.spyOn(CoreDomUtils, 'showDeleteConfirm').mockResolvedValue();
    await editor.discard();
    expect(text.value).toBe('Sand');
    expect([editor.state(), editor.isStored(), editor.isChanged()]).toEqual([
      'editing',
      false,
      false,
    ]);
  });

  it('tells of what was written while the form was being saved, once its page has gone', async () => {
    onSite = { 'site 1': 'Sand' };
    const { editor, text, die } = openPage({ canRead: true, opensByItself: true });
    await editor.open('place', 'site 1');
    text.setValue('Crabs');
    const saving = editor.save();
    text.setValue('Crabs and eels');
    die();
    await saving;
    await vi.waitFor(async () =>
      expect(await findBegun([NOTE], siteId, 'place')).toMatchObject([
        { entry: { data: { text: 'Crabs and eels' } } },
      ]),
    );
  });

  it('brings back what was written while the form was being saved, before the site has answered', async () => {
    const { begun, end } = keepSilent();
    const first = openPage({ id: 'place' });
    await first.editor.stay('place', { text: '' });
    first.text.setValue('Crabs');
    const saving = first.editor.save();
    await begun;
    first.text.setValue('Eels');
    first.die();

    const { editor, text } = openPage({ id: 'place' });
    await editor.stay('place', { text: 'Crabs' });
    end();
    await saving;
    expect(text.value).toBe('Eels');
  });

  it.each([undefined, 'site 1'])(
    'has as a draft what was written while the form was being saved, though its page had gone by then (%s)',
    async (id) => {
      onSite = { 'site 1': 'Sand' };
      const { begun, end } = keepSilent();
      const first = openPage({ canRead: true });
      await first.editor.open('place', id);
      first.text.setValue('Crabs');
      const saving = first.editor.save();
      await begun;
      first.text.setValue('Eels');
      first.die();
      end();
      await saving;

      const { editor, text } = openPage({ canRead: true });
      await editor.open('place', id);
      expect([text.value, editor.other()?.input.text]).toContain('Eels');
    },
  );

  it.each([
    ['still offers the draft of a new item', false, ['Eels', 'Crabs']],
    ['has no draft any more of what people have only once', true, ['Eels']],
  ])(
    '%s when somebody has started without it, and saved something else',
    async (_, isSingle, expected) => {
      const first = openPage({ isSingle });
      await first.editor.open('place');
      first.text.setValue('Crabs');
      first.die();
      const second = openPage({ isSingle });
      await second.editor.open('place');
      second.editor.switch();
      second.text.setValue('Eels');
      await second.editor.save();
      second.die();

      const { editor, text } = openPage({ isSingle });
      await editor.open('place');
      // A tap on "Save" too many sends nothing that they have put aside.
      expect([text.value, editor.isChanged()]).toEqual(['', false]);
      expect(editor.other()?.input.text).toBe(isSingle ? undefined : 'Crabs');
      if (!isSingle) {
        editor.switch();
        await editor.save();
      }
      expect(Object.values(onSite)).toEqual(expected);
    },
  );

  it('goes on offering that draft where the page ends during the saving, and after a third item was given up', async () => {
    const first = openPage();
    await first.editor.open('place');
    first.text.setValue('Crabs');
    first.die();
    const second = openPage();
    await second.editor.open('place');
    second.editor.switch();
    second.text.setValue('Eels');
    const { begun } = keepSilent();
    void second.editor.save();
    await begun;
    second.die();

    vi.spyOn(CoreDomUtils, 'showLeaveConfirm').mockResolvedValue(undefined);
    for (const third of ['Rays', 'Sand']) {
      const { editor, text, die } = openPage();
      await editor.open('place');
      expect([text.value, editor.other()?.input.text]).toEqual(['', 'Crabs']);
      text.setValue(third);
      await editor.canLeave();
      die();
    }
    const { editor } = openPage();
    await editor.open('place');
    editor.forgetDraft();
    expect(editor.other()).toBeUndefined();
  });

  it('brings back with the next new item what changed one that was sent meanwhile, where nothing else leads there', async () => {
    await changeWhatIsSent();

    const elsewhere = openPage();
    await elsewhere.editor.open('another place');
    expect(elsewhere.text.value).toBe('');
    const { editor, text } = openPage();
    await editor.open('place');
    expect(text.value).toBe('Crabs and eels');
    await editor.save();
    expect(onSite).toEqual({ new: 'Crabs and eels' });
  });

  it.each(['takes', 'away'] as const)(
    'writes another item where somebody starts without the draft that changes a new one (the site %s)',
    async (next) => {
      const { begun, end } = keepSilent();
      const first = openPage();
      await first.editor.open('place');
      first.text.setValue('Crabs');
      const saving = first.editor.save();
      await begun;
      first.text.setValue('Crabs and eels');
      first.die();
      answer = next;
      end();
      await saving;

      const second = openPage();
      await second.editor.open('place');
      second.editor.switch();
      second.text.setValue('Stones');
      second.die();
      const { editor, text } = openPage();
      await editor.open('place');
      expect(text.value).toBe('Stones');
      await editor.save();
      const waiting = await CoreOfflineSend.getEntries(NOTE, siteId);
      const all = [...Object.values(onSite), ...waiting.map(({ data }) => data.text)];
      expect(all.sort()).toEqual(['Crabs', 'Stones']);
    },
  );

  it('keeps what waits here once somebody has started without its draft, and taken it back', async () => {
    answer = 'away';
    const first = openPage();
    await first.editor.open('place');
    const id = first.editor.id();
    await CoreOfflineSend.run(NOTE, { siteId, id, data: { text: 'Crabs' } });
    first.text.setValue('Crabs and eels');
    first.die();

    const { editor, text, die } = openPage();
    await editor.open('place');
    editor.switch();
    await vi.waitFor(() =>
      expect(CoreSync.isBlocked('test', unsentMark(NOTE, id), siteId)).toBe(false),
    );
    expect(editor.canDiscard()).toBe(false);
    text.setValue('Stones');
    editor.switch();
    await vi.waitFor(() => expect(editor.canDiscard()).toBe(true));
    expect(CoreSync.isBlocked('test', unsentMark(NOTE, id), siteId)).toBe(true);

    // Whoever gives that up keeps the other item.
    vi.spyOn(CoreDomUtils, 'showDeleteConfirm').mockResolvedValue(undefined);
    await editor.discard();
    die();
    expect(await CoreOfflineSend.getEntries(NOTE, siteId)).toEqual([]);
    const next = openPage();
    await next.editor.open('place');
    expect(next.text.value).toBe('Stones');
  });

  it('has both new items of a draft that a former version of the app has kept', async () => {
    const keeper = new ItemDraftKeeper<Note>({ siteId, id: 'test_note new place' });
    const base = { timemodified: 0, editid: 'first' };
    const aside = { input: { text: 'Crabs' }, time: 1 };
    keeper.keep({ id: 'eels', input: { text: 'Eels' }, base, aside });
    const first = openPage();
    await first.editor.open('place');
    await first.editor.save();
    first.die();
    const { editor } = openPage();
    await editor.open('place');
    editor.switch();
    await editor.save();
    expect(Object.values(onSite)).toEqual(['Eels', 'Crabs']);
  });

  it('leaves the draft of a change that waits with it', async () => {
    onSite = { new: 'Crabs' };
    await CoreOfflineSend.run(NOTE, { siteId, id: 'new', data: { text: 'Crabs' } });
    answer = 'away';
    await CoreOfflineSend.run(NOTE, { siteId, id: 'new', data: { text: 'Crabs and eels' } });
    const first = openPage();
    await first.editor.open('place', 'new');
    first.text.setValue('Crabs, eels and rays');
    first.die();

    const other = openPage();
    await other.editor.open('place');
    expect(other.text.value).toBe('');
    other.die();
    const { editor, text } = openPage();
    await editor.open('place', 'new');
    expect(text.value).toBe('Crabs, eels and rays');
  });

  it('leaves the next item alone when the last one, closed while it was being saved, has arrived', async () => {
    onSite = { 'site 1': 'Sand' };
    const { begun, end } = keepSilent();
    const { editor, text, die } = openPage({ canRead: true });
    await editor.open('place', 'site 1');
    text.setValue('Crabs');
    const saving = editor.save();
    await begun;
    editor.close();
    await editor.open('place');
    text.setValue('Eels');
    end();
    await saving;
    expect(editor.state()).toBe('editing');
    text.setValue('Eels and rays');
    die();

    const next = openPage({ canRead: true });
    await next.editor.open('place');
    expect(next.text.value).toBe('Eels and rays');
  });

  it('has what waits sent that was closed before it was open', async () => {
    const first = openPage();
    await first.editor.open('place');
    first.text.setValue('Crabs');
    first.die();
    const { editor } = openPage();
    const opening = editor.open('place');
    editor.close();
    await opening;
    expect(CoreSync.isBlocked('test', unsentMark(NOTE, first.editor.id()), siteId)).toBe(false);
  });

  it('opens once, whoever asks meanwhile', async () => {
    onSite = { '1': 'Crabs' };
    const { editor, text } = openPage({ canRead: true });
    void editor.open('place', '1');
    await editor.open('place', '1');
    expect(text.value).toBe('Crabs');

    const beside = openPage({ id: 'place' });
    void beside.editor.stay('place', { text: 'Mud' });
    await beside.editor.stay('place', { text: 'Sand' });
    expect(beside.text.value).toBe('Sand');

    const quick = openPage();
    void quick.editor.open('other');
    quick.text.setValue('Eels');
    expect(await quick.editor.save()).toMatchObject({ state: 'sent' });
  });

  it('changes what was sent when somebody has gone on writing', async () => {
    answer = 'away';
    const { editor, text, die } = openPage();
    await editor.open('place');
    text.setValue('Crabs');
    expect(await editor.save()).toEqual({ state: 'stored' });
    const id = editor.id();

    await editor.open('place', id);
    expect(editor.isStored()).toBe(true);
    text.setValue('Crabs and eels');
    die();
    answer = 'takes';
    const entry = (await CoreOfflineSend.getEntry(NOTE, siteId, id))!;
    await CoreOfflineSend.sendStored(NOTE, siteId, entry);

    const next = openPage();
    expect(await next.editor.open('place', id)).toBeUndefined();
    expect(next.text.value).toBe('Crabs and eels');
    await next.editor.save();
    expect(onSite).toEqual({ [id]: 'Crabs and eels' });
    // Now there is nothing left to change.
    expect(await openPage().editor.open('place', id)).toEqual({ id: `site ${id}` });
  });

  it('brings back what was written after somebody has put the clock right', async () => {
    onSite = { 'site 1': 'Crabs' };
    const write = async (text: string) => {
      const page = openPage({ canRead: true });
      await page.editor.open('place', 'site 1');
      page.text.setValue(text);
      return page;
    };
    const { editor } = await write('Eels');
    await editor.save();
    const later = Date.now() + 3 * 86_400_000;
    await CoreDb.site(siteId).execute('update offline_outcomes set saved = ?', [later]);
    (await write('Eels and rays')).die();

    const next = openPage({ canRead: true });
    await next.editor.open('place', 'site 1');
    expect(next.text.value).toBe('Eels and rays');
  });

  it.each([
    ['went on writing', false, false, 'Crabs and eels'],
    ['saved the whole', false, true, ''],
    ['saved a change of what the site has', true, true, 'Crabs and eels'],
  ])('shows what has become of an item when somebody %s in another tab', async (...given) => {
    const [, canRead, isSaved, expected] = given;
    vi.spyOn(CoreToastsService.prototype, 'show').mockResolvedValue({ dismiss: async () => {} });
    const id = canRead ? 'site 1' : undefined;
    onSite = { 'site 1': 'Sand' };
    const { state } = TestBed.inject(CORE_DB_CONNECTION);
    const first = openPage({ canRead });
    await first.editor.open('place', id);
    first.text.setValue('Crabs');

    state.next('elsewhere');
    const second = openPage({ canRead });
    await second.editor.open('place', id);
    expect(second.text.value).toBe('Crabs');
    second.text.setValue('Crabs and eels');
    if (isSaved) {
      await second.editor.save();
    }
    second.die();
    state.next('owned');

    await vi.waitFor(() => expect(first.text.value).toBe(expected));
    await vi.waitFor(() => expect(first.editor.state()).toBe('editing'));
    expect(first.editor.id() === second.editor.id()).toBe(!isSaved || canRead);
  });

  it('keeps a form beside what was saved, which is sent whatever somebody makes of it', async () => {
    const isSent = (id: string) =>
      CoreSync.runUnlessBlocked('test', unsentMark(NOTE, id), siteId, async () => true);
    answer = 'away';
    const first = openPage({ id: 'place' });
    await first.editor.stay('place', { text: '' });
    first.text.setValue('Crabs');
    await first.editor.save();
    expect(first.editor.isChanged()).toBe(false);
    // Somebody goes on before the page has read anew.
    first.text.setValue('Eels');
    await first.editor.stay('place', { text: 'Crabs' });
    first.die();

    const next = openPage({ id: 'place' });
    await next.editor.stay('place', { text: 'Crabs' });
    expect(next.text.value).toBe('Eels');
    expect(await isSent('place')).toBe(true);
    // Somebody has answered on another device.
    await next.editor.stay('place', { text: 'Sand' });
    expect(next.text.value).toBe('Eels');
    next.editor.switch();
    expect(next.text.value).toBe('Sand');
    await next.editor.stay('place', { text: 'Mud' });
    expect(next.text.value).toBe('Mud');
    next.die();

    // Where nothing can be sent any more, it is there to be read, and asks nobody.
    const last = openPage({ id: 'place' });
    await last.editor.stay('place', { text: 'Mud' });
    expect(last.text.value).toBe('Eels');
    last.editor.setAside();
    expect(last.editor.other()).toMatchObject({ kind: 'draft', input: { text: 'Eels' } });
    expect(last.editor.isChanged()).toBe(false);
    await last.editor.canLeave();
    last.die();
    expect(await readBegun(NOTE, siteId)).toEqual(new Map([['place', { text: 'Eels' }]]));
  });

  it('keeps what was written where the site takes nothing more, to be read and given up', async () => {
    const first = openPage();
    await first.editor.open('place');
    first.text.setValue('Crabs');
    answer = 'refuses';
    expect(await first.editor.save()).toBeUndefined();
    expect(first.editor.isReadOnly()).toBe(true);
    // Its form still shows it.
    expect(await findBegun([NOTE], siteId, 'place')).toEqual([]);
    expect(await first.editor.canLeave()).toBe(true);
    first.die();

    const next = openPage();
    await next.editor.open('place');
    next.editor.allow(false, 'Closed');
    expect(next.text.value).toBe('Crabs');
    next.die();
    const [begun] = await findBegun([NOTE], siteId, 'place');
    expect(begun.entry.data).toEqual({ text: 'Crabs' });
    await forgetBegun(begun);
    expect(await findBegun([NOTE], siteId, 'place')).toEqual([]);
    const last = openPage();
    await last.editor.open('place');
    expect(() => last.editor.allow(false, 'Closed')).toThrow('Closed');
  });

  it.each(['takes', 'away'] as const)(
    'goes on with an item that was saved while its page stays (the site %s)',
    async (state) => {
      answer = state;
      const { editor, text, die } = openPage();
      await editor.open('place');
      text.setValue('Crabs');
      const id = editor.id();
      await editor.save();
      text.setValue('Crabs and eels');
      editor.goOn();
      expect(editor.isChanged()).toBe(true);
      die();

      const next = openPage();
      await next.editor.open('place');
      expect(next.text.value).toBe('Crabs and eels');
      answer = 'takes';
      await next.editor.save();
      expect(onSite).toEqual({ [id]: 'Crabs and eels' });
      expect(edits[1]).toBe(edits[0]);
    },
  );

  it('goes on with a draft in the same edit, though what had waited was sent since: nobody else has changed it', async () => {
    await changeWhatIsSent();
    const { editor, text } = openPage();
    await editor.open('place', 'new');
    expect(text.value).toBe('Crabs and eels');
    await editor.save();
    expect(edits[1]).toBe(edits[0]);
  });

  describe('of items with files', () => {
    const work: CoreOfflineWork<Note & { hasSameFiles: boolean }> = {
      name: 'test_files',
      getItemId: (_, id) => id,
      send: async () => null,
    };
    const [crab, fish, hat, eel] = ['crab.jpg', 'fish.jpg', 'hat.jpg', 'eel.jpg'].map(
      (filename) => ({ filename, fileurl: `${url}/${filename}` }) as CoreFormFile,
    );
    const net = { name: 'net.jpg', fullPath: 'tmp/net.jpg' };
    const save = vi.fn();

    // Files of drafts are kept a moment after these.
    afterEach(() => new Promise((resolve) => setTimeout(resolve)));

    const noteForm = () =>
      new FormGroup({
        text: new FormControl('', { nonNullable: true }),
        files: new FormControl<CoreFormFile[]>([], { nonNullable: true }),
      });
    type NoteForm = ReturnType<typeof noteForm>;

    /** Opens an item of which the site tells this. */
    async function openNote(
      told: { text: string; files: CoreFormFile[]; timemodified: number },
      { id = '7', kind = work as CoreOfflineWork<Note, unknown>, form = noteForm() } = {},
    ) {
      const injector = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
      const editor = runInInjectionContext(
        injector,
        () =>
          new CoreItemEditor({
            ...{ form, work: kind, save },
            sync: { component: 'test' },
            fill: ({ text }) => (text ? { text } : undefined),
            read: async (name) => (name === '7' ? told : undefined),
          }),
      );
      const die = () => {
        open.delete(die);
        injector.destroy();
      };
      open.add(die);
      await editor.open('place', id);

      return { editor, form, die };
    }

    it.each([
      ['the site tells of it', true],
      ['it may only have arrived', false],
    ])('takes away one that was just sent, as the same version, when %s', async (_, isTold) => {
      const data = { text: 'Crab', timemodified: 1, editid: 'first', hasSameFiles: false };
      await CoreOfflineSend.run(work, { siteId, id: '7', data, files: [crab], canSend: isTold });
      const files = isTold ? [crab] : [];
      const { editor, form } = await openNote({ text: 'Crab', files, timemodified: 1 });
      expect(form.value).toMatchObject({ text: 'Crab', files: [crab] });
      form.controls.files.setValue([]);
      await editor.save();

      expect(save.mock.lastCall![2]).toMatchObject({ editid: 'first', hasSameFiles: false });
    });

    it('takes away one that may have arrived before its page died', async () => {
      const told = { text: 'Crab', files: [], timemodified: 1 };
      const first = await openNote(told);
      first.form.controls.files.setValue([crab]);
      save.mockResolvedValueOnce(undefined);
      await first.editor.save();
      first.die();

      const { editor, form } = await openNote(told);
      expect(form.value.files).toMatchObject([crab]);
      form.patchValue({ text: 'No crab', files: [] });
      await editor.save();
      expect(save.mock.lastCall![2]).toMatchObject({ hasSameFiles: false });
    });

    it('has no file back that may have arrived, and was taken out before its page died', async () => {
      const { editor, form, die } = await openNote({ text: 'Sand', files: [], timemodified: 1 });
      form.setValue({ text: 'Crab', files: [{ name: 'crab.jpg', fullPath: 'tmp/crab.jpg' }] });
      save.mockResolvedValueOnce(undefined);
      await editor.save();
      form.setValue({ text: 'No crab', files: [] });
      die();

      const next = await openNote({ text: 'Crab', files: [crab], timemodified: 2 });
      next.editor.switch();
      expect(next.form.value).toEqual({ text: 'No crab', files: [] });
    });

    it('leaves a draft without those that were taken out when a slow site tells of a newer version', async () => {
      const first = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
      first.form.setValue({ text: 'Crabs', files: [] });
      first.die();

      vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
      const { editor, form } = await openNote({ text: 'Stones', files: [crab], timemodified: 2 });
      await vi.waitFor(() => expect(editor.other()?.kind).toBe('changed'));
      expect(form.value).toEqual({ text: 'Crabs', files: [] });
    });

    it('has the site’s files in a draft of which a full device has kept only the text, however slow the site is', async () => {
      const told = { text: 'Sand', files: [crab], timemodified: 1 };
      const first = await openNote(told);
      vi.spyOn(CoreOfflineSend, 'run').mockRejectedValueOnce(new Error('No room'));
      first.form.patchValue({ text: 'Crabs' });
      first.die();

      vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
      const { form } = await openNote(told);
      expect(form.value).toEqual({ text: 'Crabs', files: [crab] });
    });

    it('leaves the files of the site where somebody adds one before they have come', async () => {
      const { editor, form } = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
      editor.close();
      form.setValue({ text: '', files: [] });
      const opening = editor.open('place', '7');
      form.value.files!.push(net);
      await opening;
      expect(form.value).toEqual({ text: 'Sand', files: [crab, net] });
    });

    it('has a file that came to the site while a full device kept no files of the draft any more', async () => {
      const told = { text: 'Sand', files: [crab, hat], timemodified: 1 };
      const first = await openNote(told);
      first.form.setValue({ text: 'Crabs', files: [crab] });
      const key = { siteId, id: 'test_files 7' };
      await vi.waitFor(async () =>
        expect((await new ItemDraftKeeper<Note>(key).read())?.input).toHaveProperty('files'),
      );
      vi.spyOn(CoreOfflineSend, 'run').mockRejectedValueOnce(new Error('No room'));
      Object.assign(told, { files: [crab, hat, fish], timemodified: 2 });
      await first.editor.look();
      first.die();

      const { editor, form } = await openNote(told);
      editor.switch();
      expect(form.value).toEqual({ text: 'Crabs', files: [crab, fish] });
    });

    it('has the site’s files where what waits says nothing of them', async () => {
      const data = { text: '', hasSameFiles: false };
      await CoreOfflineSend.run(work, { siteId, id: '7', data, canSend: false });
      const { form } = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
      expect(form.value).toEqual({ text: 'Sand', files: [crab] });
    });

    it.each([
      ['', [crab], [crab, hat]],
      [', beside one that was added here', [crab, fish], [crab, hat, fish]],
      [', and not one that was taken out here', [], [hat]],
    ])(
      'goes on with a draft, and has a file that was added elsewhere since%s',
      async (_, files, together) => {
        const first = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
        first.form.setValue({ text: 'Crabs', files });
        first.die();

        const told = { text: 'Sand', files: [crab, hat], timemodified: 2 };
        const { editor, form } = await openNote(told);
        editor.switch();
        expect(form.value).toMatchObject({ text: 'Crabs', files: together });
      },
    );

    it('goes on with a draft that doesn’t tell which files the site had, and has one that was added since', async () => {
      const keeper = new ItemDraftKeeper<{ text: string; files: CoreFormFile[] }>({
        ...{ siteId, id: 'test_files 7' },
      });
      const base = { timemodified: 1, editid: 'edit' };
      keeper.keep({ id: '7', input: { text: 'Crabs', files: [crab] }, base });
      await keeper.settle();
      const files = [
        { ...crab, timemodified: 1 },
        { ...fish, timemodified: 2 },
      ] as CoreFormFile[];
      const { editor, form } = await openNote({ text: 'Sand', files, timemodified: 2 });
      editor.switch();
      expect(form.value).toEqual({ text: 'Crabs', files });
    });

    it.each([
      ['lay on the site before, and was added later', [crab, fish, hat], [fish, hat]],
      ['was taken out, and sent anew by others', [{ ...crab, timemodified: 2 }, fish], [fish]],
      ['was taken out by others', [crab], []],
    ])(
      'is right about a file that %s, where a change of the files waits',
      async (_, files, together) => {
        const told = { text: 'Sand', files: [crab, fish], timemodified: 1 };
        const first = await openNote(told);
        first.form.patchValue({ files: [fish] });
        save.mockImplementationOnce((id: string, input: typeof told, base: SiteChangeBase) => {
          const data = { ...base, text: input.text, hasSameFiles: false };
          return CoreOfflineSend.run(work, {
            ...{ siteId, id, data, files: input.files, canSend: false },
          });
        });
        await first.editor.save();
        first.die();

        const { form } = await openNote({ text: 'Sand', files, timemodified: 2 });
        expect(form.value.files).toMatchObject(together);
      },
    );

    it('saves what has waited, and leaves a file that was added elsewhere since', async () => {
      const data = { text: 'Crabs', timemodified: 1, editid: 'first', hasSameFiles: true };
      await CoreOfflineSend.run(work, { siteId, id: '7', data, files: [crab], canSend: false });
      const { editor } = await openNote({ text: 'Sand', files: [crab, fish], timemodified: 2 });
      await editor.save();
      expect(save.mock.lastCall![2]).toMatchObject({ timemodified: 2, hasSameFiles: true });
    });

    it('has the files together that were added here and elsewhere, without those that were taken out', async () => {
      const told = { text: 'Sand', files: [crab, fish], timemodified: 1 };
      const { editor, form } = await openNote(told);
      form.patchValue({ files: [crab, net] });
      Object.assign(told, { files: [crab, fish, hat], timemodified: 2 });
      await editor.look();
      expect(form.value.files).toEqual([crab, hat, net]);
    });

    it('changes no draft that another tab may have by now', async () => {
      const told = { text: 'Sand', files: [crab], timemodified: 1 };
      const { editor, form } = await openNote(told);
      form.patchValue({ text: 'Crabs' });
      const looking = editor.look();
      endTurn();
      beginTurn();
      Object.assign(told, { files: [crab, fish], timemodified: 2 });
      await looking;
      expect(form.value.files).toEqual([crab]);
    });

    it('saves all files of a newer version, though one of them was taken out of the form before', async () => {
      const told = { text: 'Sand', files: [crab], timemodified: 1 };
      const { editor, form } = await openNote(told);
      form.patchValue({ text: 'Crabs' });
      Object.assign(told, { text: 'Stones', files: [crab, fish], timemodified: 2 });
      await editor.look();
      form.value.files!.pop();
      editor.note();
      editor.switch();
      await editor.save();
      expect(save.mock.lastCall![1]).toEqual({ text: 'Stones', files: [crab, fish] });
    });

    it('saves a file that somebody adds to what was just saved', async () => {
      const { editor, form } = await openNote({ text: 'Sand', files: [], timemodified: 1 });
      form.patchValue({ text: 'Crabs' });
      const stored = { state: 'stored' };
      save.mockResolvedValueOnce(stored).mockResolvedValueOnce(stored);
      await editor.save();
      form.value.files!.push(crab);
      editor.goOn();
      expect(await editor.save()).toBe(stored);
    });

    it.each([
      ['slow', 1],
      ['quick', 0],
    ])(
      'has files that were added elsewhere in all versions, when a %s site tells of them',
      async (_, silences) => {
        const first = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
        first.form.setValue({ text: 'Crabs', files: [crab, eel] });
        first.die();

        for (let silence = 0; silence < silences; silence++) {
          vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
        }
        const told = { text: 'Stones', files: [crab, fish], timemodified: 2 };
        const { editor, form } = await openNote(told);
        await vi.waitFor(() => expect(editor.isAwaited()).toBe(false));
        Object.assign(told, { files: [crab, fish, hat], timemodified: 3 });
        await editor.look();
        const versions = [form.getRawValue()];
        editor.switch();
        versions.push(form.getRawValue());
        editor.switch();
        versions.push(form.getRawValue());
        const site = { text: 'Stones', files: [crab, fish, hat] };
        const own = { text: 'Crabs', files: [crab, fish, hat, eel] };
        expect(versions).toMatchObject(silences ? [own, site, own] : [site, own, site]);
      },
    );

    it.each([
      ['with the files of the site', true, [crab]],
      ['with others', false, [hat]],
    ])('adds files of others to what has waited %s', async (_, hasSameFiles, files) => {
      const data = { text: 'Crabs', timemodified: 1, editid: 'first', hasSameFiles };
      await CoreOfflineSend.run(work, { siteId, id: '7', data, files, canSend: false });
      const told = [
        { ...crab, timemodified: 1 },
        { ...fish, timemodified: 2 },
      ] as CoreFormFile[];
      const { editor, form } = await openNote({ text: 'Sand', files: told, timemodified: 2 });
      form.value.files!.push(net);
      await editor.save();
      const { files: sent } = save.mock.lastCall![1];
      expect(sent).toMatchObject(hasSameFiles ? [crab, fish, net] : [fish, hat, net]);
    });

    it('keeps two files of one name, where nothing was sent from here', async () => {
      const told = { text: 'Sand', files: [] as CoreFormFile[], timemodified: 1 };
      const { editor, form } = await openNote(told);
      const photo = { name: 'crab.jpg', fullPath: 'tmp/crab.jpg' };
      form.patchValue({ files: [photo] });
      Object.assign(told, { files: [crab], timemodified: 2 });
      await editor.look();
      expect(form.value.files).toEqual([crab, photo]);
    });

    it.each([
      ['', { formerFiles: [] }],
      [' since before an update', {}],
    ])(
      'keeps a file of others with the name of one that waits%s and has never left',
      async (_, known) => {
        const photo = { name: 'crab.jpg', fullPath: 'tmp/crab.jpg' };
        const base = { timemodified: 1, editid: 'first', hasSameFiles: false, ...known };
        const data = { ...base, text: 'Crabs' };
        vi.spyOn(CoreFileUploader, 'copyFilesToUpload').mockResolvedValueOnce({ files: [photo] });
        await CoreOfflineSend.run(work, { siteId, id: '7', data, canSend: false });
        vi.spyOn(CoreFileUploader, 'copyFilesToEdit').mockResolvedValueOnce([photo]);
        const files = [{ ...crab, timemodified: 2 }] as CoreFormFile[];
        const { form } = await openNote({ text: 'Sand', files, timemodified: 2 });
        expect(form.value.files).toEqual([...files, photo]);
      },
    );

    it.each([false, true])(
      'keeps a file of others with the name of one that the site has refused (waited: %s)',
      async (hasWaited) => {
        const told = { text: 'Sand', files: [] as CoreFormFile[], timemodified: 1 };
        if (hasWaited) {
          const data = { text: 'Crabs', timemodified: 1, editid: 'first', hasSameFiles: true };
          await CoreOfflineSend.run(work, { siteId, id: '7', data, canSend: false });
          // As after a reload.
          const { state } = TestBed.inject(CORE_DB_CONNECTION);
          state.next('elsewhere');
          state.next('owned');
        }
        const { editor, form } = await openNote(told);
        const photo = { name: 'crab.jpg', fullPath: 'tmp/crab.jpg' };
        form.patchValue({ files: [photo] });
        save.mockImplementationOnce((id: string, { text }: Note, base: SiteChangeBase) => {
          Object.assign(told, { files: [crab], timemodified: 2 });
          vi.spyOn(work, 'send').mockRejectedValueOnce(new CoreWSError({ message: 'Newer' }));
          const data = { ...base, text, hasSameFiles: false };
          return CoreOfflineSend.run(work, { siteId, id, data }).catch(() => undefined);
        });
        await editor.save();
        expect(form.value.files).toEqual([crab, photo]);
      },
    );

    it('takes away only what somebody has taken out of a new item, not what others add, though its answer was lost and it was changed since', async () => {
      const kind = itemWork({
        name: 'test_new_files',
        getTitle: ({ text }: Note & SiteChangeBase & { hasSameFiles: boolean }) => text,
        ...{ add: 'test_note_add', update: 'test_note_update', idName: 'id' },
      });
      const files = [{ ...crab, timemodified: 5 }] as CoreFormFile[];
      const sent = { filename: net.name, fileurl: `${url}/${net.name}`, timemodified: 5 };
      const told = { text: 'Crab', files: [...files, sent] as CoreFormFile[], timemodified: 5 };
      const update = vi.fn(async ({ timemodified }: SiteChangeBase) =>
        timemodified < told.timemodified
          ? Promise.reject(new Refusal('changedmeanwhile'))
          : { id: 7 },
      );
      Object.assign(accounts.sites.answers, {
        core_site_get_write_outcome: () => ({ done: true, answer: { id: 7 } }),
        test_note_add: () => Promise.reject(new Error('lost')),
        test_note_update: update,
      });
      vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
      vi.spyOn(CoreFileUploader, 'uploadOrReuploadFiles').mockResolvedValue(3);
      vi.spyOn(CoreFileUploader, 'copyFilesToUpload').mockResolvedValueOnce({ files: [net] });
      vi.spyOn(CoreFileUploader, 'copyFilesToEdit').mockResolvedValueOnce([net]);
      let canSend = true;
      save.mockImplementation((id: string, { text, files }: typeof told, base: SiteChangeBase) => {
        const data = { ...base, text, hasSameFiles: false };
        return CoreOfflineSend.run(kind, { siteId, id, data, files, canSend }).catch(
          () => undefined,
        );
      });

      const first = await openNote(told, { id: '', kind });
      first.form.patchValue({ text: 'Crab', files: [net] });
      const id = first.editor.id();
      await first.editor.save();
      canSend = false;
      const second = await openNote(told, { id, kind });
      expect(second.form.value).toEqual({ text: 'Crab', files: [net] });
      second.form.patchValue({ text: 'Crabs', files: [] });
      await second.editor.save();
      const [entry] = await CoreOfflineSend.getEntries(kind, siteId);
      await expect(CoreOfflineSend.sendStored(kind, siteId, entry)).rejects.toThrow('Refused');

      canSend = true;
      const { editor, form } = await openNote(told, { id, kind });
      expect(form.value).toEqual({ text: 'Crabs', files });
      expect(await editor.save()).toMatchObject({ state: 'sent' });
      expect(update.mock.lastCall![0]).toMatchObject({
        id: 7,
        text: 'Crabs',
        attachmentsid: 3,
        timemodified: 5,
      });
    });

    it.each([
      ['has it once', [net], [net]],
      ['leaves it taken out', [], []],
    ])(
      'goes on with a draft of something that has waited with a file, and was sent since: %s',
      async (_, files, expected) => {
        vi.spyOn(CoreFileUploader, 'copyFilesToUpload').mockImplementation(async (__, all) => ({
          files: all,
        }));
        vi.spyOn(CoreFileUploader, 'copyFilesToEdit').mockImplementation(async (all) => all);
        const told = { text: '', files: [] as CoreFormFile[], timemodified: 1 };
        const base = { timemodified: 1, editid: 'first', hasSameFiles: false, formerFiles: [] };
        const toSend = { siteId, id: '7', data: { ...base, text: 'Crab' }, files: [net] };
        await CoreOfflineSend.run(work, { ...toSend, canSend: false });
        const first = await openNote(told);
        first.form.setValue({ text: 'Crabs', files });
        first.die();
        const [entry] = await CoreOfflineSend.getEntries(work, siteId);
        await CoreOfflineSend.sendStored(work, siteId, entry);

        const sent = { filename: net.name, fileurl: `${url}/${net.name}` } as CoreFormFile;
        const { editor, form } = await openNote({ text: 'Crab', files: [sent], timemodified: 2 });
        editor.switch();
        expect(form.value).toEqual({ text: 'Crabs', files: expected });
      },
    );

    it('has each of two files once that had the same name until they were sent', async () => {
      const photos = ['tmp/1/image.jpg', 'tmp/2/image.jpg'].map((fullPath) => ({
        ...{ name: 'image.jpg', fullPath },
      }));
      const told = { text: 'Sand', files: [] as CoreFormFile[], timemodified: 1 };
      const { editor, form } = await openNote(told);
      form.setValue({ text: 'Crabs', files: photos });
      save.mockResolvedValueOnce(undefined);
      await editor.save();
      const files = ['image.jpg', 'image (2).jpg'].map((filename) => ({
        ...{ filename, fileurl: `${url}/${filename}` },
      })) as CoreFormFile[];
      Object.assign(told, { text: 'Crabs', files, timemodified: 2 });
      await editor.look();
      expect(form.value.files).toEqual(photos);
    });

    it('says nothing of a file that arrives from here while somebody adds another one', async () => {
      vi.spyOn(CoreFileUploader, 'copyFilesToEdit').mockImplementation(async (all) => all);
      const photo = { name: 'crab.jpg', fullPath: 'tmp/crab.jpg' };
      const base = { timemodified: 1, editid: 'first', hasSameFiles: false, formerFiles: [] };
      const data = { ...base, text: 'Crab' };
      await CoreOfflineSend.run(work, { siteId, id: '7', data, canSend: false });
      const entry = (await CoreOfflineSend.getEntry(work, siteId, '7'))!;
      const onItsWay = { ...entry, files: [photo], isUncertain: true, isBeingSent: true };
      vi.spyOn(CoreOfflineSend, 'getEntry').mockResolvedValueOnce(onItsWay);
      const told = { text: 'Sand', files: [] as CoreFormFile[], timemodified: 1 };
      const { editor, form } = await openNote(told);
      form.value.files!.push(net);
      editor.note();
      await CoreOfflineSend.drop(work, siteId, '7');
      Object.assign(told, { text: 'Crab', files: [crab], timemodified: 2 });
      await editor.look();
      expect(editor.other()).toBeUndefined();
      expect(form.value.files).toEqual([photo, net]);
    });

    /** A form in which several fields have files. */
    function formWithFields() {
      let shown = { text: '', files: [] as CoreFormFile[], fileFields: [] as number[] };

      return {
        getRawValue: () => shown,
        patchValue: (input: object) => (shown = { ...shown, ...input }),
        valueChanges: EMPTY,
      } as unknown as NoteForm;
    }

    it('leaves files in their fields where a page has ended before a draft had kept them', async () => {
      const there = { files: [crab, hat], fileFields: [5, 6] };
      const told = { text: 'Sand', ...there, timemodified: 1 };
      const first = await openNote(told, { form: formWithFields() });
      vi.spyOn(CoreOfflineSend, 'run').mockRejectedValueOnce(new Error('The page has ended'));
      const written: object = { text: 'Crabs', files: [hat], fileFields: [6] };
      first.form.patchValue(written);
      first.editor.note();
      first.die();

      const { form } = await openNote(told, { form: formWithFields() });
      expect(form.getRawValue()).toEqual({ text: 'Crabs', ...there });
    });

    it('shows a draft without files though a slow site doesn’t tell yet in which of several fields it has some', async () => {
      const told = { text: 'Sand', files: [] as CoreFormFile[], fileFields: [], timemodified: 1 };
      const first = await openNote(told, { form: formWithFields() });
      first.form.patchValue({ text: 'Crabs' });
      first.editor.note();
      first.die();

      vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
      const { form } = await openNote(told, { form: formWithFields() });
      expect(form.getRawValue().text).toBe('Crabs');
    });

    it('keeps a file in one of several fields that has left without an answer', async () => {
      const told = { text: 'Sand', files: [] as CoreFormFile[], fileFields: [], timemodified: 1 };
      const { editor, form } = await openNote(told, { form: formWithFields() });
      const written: object = { files: [net], fileFields: [5] };
      form.patchValue(written);
      editor.note();
      save.mockResolvedValueOnce(undefined);
      await editor.save();
      expect(form.getRawValue().files).toEqual([net]);
      expect(editor.isChanged()).toBe(true);
    });

    it('tells of a file that others have put into one of several fields, where somebody has changed another one', async () => {
      const told = { text: 'Sand', files: [] as CoreFormFile[], fileFields: [0], timemodified: 1 };
      const { editor, form } = await openNote(told, { form: formWithFields() });
      const written: object = { files: [hat], fileFields: [5] };
      form.patchValue(written);
      editor.note();
      Object.assign(told, { files: [crab], fileFields: [6], timemodified: 2 });
      await editor.look();
      expect(editor.other()).toMatchObject({ kind: 'changed', input: { files: [crab] } });
    });

    it.each([
      ['without any', [], [crab]],
      ['with others', [hat], [crab, hat]],
    ])(
      'leaves the files of an item to which a new one %s has moved',
      async (_, files, together) => {
        const key = { siteId, id: 'test_files new place' };
        const keeper = new ItemDraftKeeper<{ text: string; files: CoreFormFile[] }>(key);
        const base = { timemodified: 0, editid: '' };
        keeper.keep({ id: 'new', input: { text: 'Crabs', files }, base });
        await keeper.settle();
        await moveBegun(work, siteId, 'place', '7');
        const { editor, form } = await openNote({ text: 'Sand', files: [crab], timemodified: 1 });
        editor.switch();
        expect(form.value).toMatchObject({ text: 'Crabs', files: together });
      },
    );
  });

  it('remembers that somebody has taken out all files', async () => {
    const keep = () => new ItemDraftKeeper<{ files: CoreFormFile[] }>({ siteId, id: 'test 7' });
    keep().keep({ id: '7', input: { files: [] }, base: { timemodified: 1, editid: '' } });
    expect((await keep().read())!.input).toEqual({ files: [] });
  });

  /** A page with a box for one text after the other. */
  function openBox({ work = NOTE, canStore = true } = {}) {
    const injector = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const send = (id: string, text: string) =>
      CoreOfflineSend.run(work, { siteId, id, data: { text }, canStore }).catch(() => undefined);
    const makeBox = () => new CoreMessageBox({ work, sync: { component: 'test' }, send });

    return { box: runInInjectionContext(injector, makeBox), die: () => injector.destroy() };
  }

  it('sends what a full device had to give back only if the site lacks it, also after a reload', async () => {
    const say = vi.fn<(said: Note) => Promise<{ id: number }>>();
    say.mockRejectedValue(new Error('The answer gets lost'));
    accounts.sites.answers.test_note_add = say;
    accounts.sites.answers.core_site_get_write_outcome = () => ({ done: true, answer: { id: 1 } });
    vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
    const work: typeof NOTE = {
      ...NOTE,
      send: async ({ data: { text }, write }) => {
        const { id } = await write('test_note_add', { text });
        return { id: String(id) };
      },
    };
    const first = openBox({ work, canStore: false });
    await first.box.open('place');
    first.box.write('One');
    const sending = first.box.send();
    first.box.write('Two');
    await sending;
    first.die();

    const { box, die } = openBox({ work, canStore: false });
    await box.open('place');
    expect(box.text()).toBe('One\nTwo');
    say.mockReset().mockResolvedValue({ id: 2 });
    await box.send();
    expect(box.text()).toBe('');
    expect(say.mock.calls.map(([{ text }]) => text)).toEqual(['Two']);
    die();
  });

  it('lets a box take the next text at once, and puts a refused one before it', async () => {
    const { box, die } = openBox();
    await box.open('place');
    answer = 'refuses';
    box.write('One');
    const sending = box.send();
    expect(box.text()).toBe('');
    box.write('Two');
    const sendingNext = box.send();
    box.write('Three');
    await Promise.all([sending, sendingNext]);
    expect(box.text()).toBe('One\nTwo\nThree');
    die();

    // People may write before it is known what was begun.
    const next = openBox();
    next.box.write('Four');
    await next.box.open('place');
    expect(next.box.text()).toBe('One\nTwo\nThree\nFour');
    answer = 'takes';
    await next.box.send();
    expect(Object.values(onSite)).toEqual(['One\nTwo\nThree\nFour']);
    next.die();

    const last = openBox();
    await last.box.open('place');
    expect(last.box.text()).toBe('');
    last.die();
  });

  it.each([
    ['takes', ''],
    ['refuses', 'Tw'],
  ] as const)(
    'loses nothing when a box is opened again before the site %s the last text',
    async (state, begun) => {
      const { begun: isAsked, end: endSilence } = keepSilent();
      const first = openBox();
      await first.box.open('place');
      first.box.write('One');
      const saving = first.box.send();
      first.box.write(begun);
      await isAsked;
      first.die();

      const second = openBox();
      await second.box.open('place');
      expect(second.box.text()).toBe(begun);
      second.box.write('Two');
      answer = state;
      endSilence();
      await saving;
      const refused = await CoreOfflineSend.getEntries(NOTE, siteId);
      expect([...Object.values(onSite), ...refused.map(({ data }) => data.text)]).toEqual(['One']);
      second.die();
      const third = openBox();
      await third.box.open('place');
      expect(third.box.text()).toBe('Two');
      third.die();
    },
  );
});
