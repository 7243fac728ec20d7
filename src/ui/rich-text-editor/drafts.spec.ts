import { CoreDb } from '@/services/db/db';
import { CoreEditorDraftsProvider } from './drafts';

describe('the drafts of the text editor', () => {
  const key = { siteId: 'one', id: 'essay' };

  it('survive a page that is closed before they are stored, and so does their end', async () => {
    const closePageWhile = (change: (drafts: CoreEditorDraftsProvider) => void) => {
      const never = () => new Promise<never>(() => {});
      const database = vi
        .spyOn(CoreDb, 'site')
        .mockReturnValue({ insertRecord: never, deleteRecords: never } as never);
      change(new CoreEditorDraftsProvider());
      window.dispatchEvent(new Event('pagehide'));
      database.mockRestore();
    };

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
});
