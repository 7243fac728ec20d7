import { TestBed } from '@angular/core/testing';

import { CoreDb } from '@/services/db/db';
import { CoreEditorDrafts, CoreEditorDraftsProvider } from './drafts';

describe('the drafts of the text editor', () => {
  const key = { siteId: 'one', id: 'essay' };

  const closePageWhile = (change: (drafts: CoreEditorDraftsProvider) => void) => {
    const never = () => new Promise<never>(() => {});
    const database = vi
      .spyOn(CoreDb, 'site')
      .mockReturnValue({ insertRecord: never, deleteRecords: never } as never);
    change(new CoreEditorDraftsProvider());
    window.dispatchEvent(new Event('pagehide'));
    database.mockRestore();
  };

  it('survive a page that is closed before they are stored, and so does their end', async () => {
    closePageWhile((drafts) => {
      drafts.save(key, 'Ste', '');
      drafts.save(key, 'Steam rises', '');
    });
    expect(await new CoreEditorDraftsProvider().read(key)).toMatchObject({ text: 'Steam rises' });
    // Nothing of it stays behind; other tests may have left something.
    expect(JSON.stringify(localStorage)).not.toContain('Steam');

    closePageWhile((drafts) => drafts.delete(key));
    expect(await new CoreEditorDraftsProvider().read(key)).toBeUndefined();
  });

  it('keep nobody from their form when one can’t be read', async () => {
    localStorage.setItem('editor_draft one essay', 'undefined');
    expect(await new CoreEditorDraftsProvider().find('one', '')).toEqual([]);
  });

  it('are found where a full device has left them', async () => {
    const refuse = () => Promise.reject(new Error('The device is full'));
    const database = vi.spyOn(CoreDb, 'site').mockReturnValue({
      ...{ insertRecord: refuse, deleteRecords: refuse, getRecord: async () => undefined },
      getRecords: async () => [{ id: 'essay', text: 'Ste' }],
    } as never);
    const logged = vi.spyOn(console, 'error').mockReturnValue();
    const drafts = new CoreEditorDraftsProvider();
    drafts.save(key, 'Steam rises', '');
    await drafts.read(key);
    expect(await drafts.find('one', '')).toMatchObject([{ id: 'essay', text: 'Steam rises' }]);

    drafts.delete(key);
    await drafts.read(key);
    expect(await drafts.find('one', '')).toEqual([]);
    localStorage.removeItem('editor_draft one essay');
    [database, logged].forEach((spy) => spy.mockRestore());
  });

  it('are stored as they were, though another instance takes over before that', async () => {
    CoreEditorDrafts.save(key, 'Steam rises', '');
    const hasEnded = CoreEditorDrafts.read(key);
    TestBed.resetTestingModule();
    // The databases of that instance are others.
    await hasEnded.catch((error) => expect(error).not.toBeInstanceOf(SyntaxError));
    expect(localStorage.getItem('editor_draft one essay')).not.toBe('undefined');
  });

  it.each([
    ['an older text', (drafts: CoreEditorDraftsProvider) => drafts.save(key, 'Ste', '')],
    ['the end of one before', (drafts: CoreEditorDraftsProvider) => drafts.delete(key)],
  ])('outlive a killed browser that brings back %s', async (_, change) => {
    closePageWhile(change);
    const broughtBack = Object.entries<string>({ ...localStorage });
    const drafts = new CoreEditorDraftsProvider();
    await drafts.read(key);
    drafts.save(key, 'Steam rises', '');
    await drafts.read(key);

    broughtBack.forEach(([name, value]) => localStorage.setItem(name, value));
    expect(await new CoreEditorDraftsProvider().read(key)).toMatchObject({ text: 'Steam rises' });
  });
});
