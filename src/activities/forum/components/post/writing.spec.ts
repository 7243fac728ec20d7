import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CORE_DB_CONNECTION } from '@/services/db/db';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type { CoreLocalFile } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModForumShownPost } from '../../forum-helper';
import { AddonModForum } from '../../forum-service';
import { AddonModForumPostFormData } from './writing';

describe('the replies in a discussion', () => {
  const [crabs, nets, eels] = [3, 4, 5].map((id) => ({ id }) as AddonModForumShownPost);
  let siteId: string;

  beforeEach(async () => {
    siteId = await new TestAccounts().signIn('https://school.example');
    // A large file takes a while.
    vi.spyOn(CoreFileUploader, 'waitForFiles').mockImplementation(() => CoreWait.wait(50));
  });

  afterEach(() => {
    vi.restoreAllMocks();
  });

  async function visit(write: (writing: AddonModForumPostFormData) => Promise<void>) {
    const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const place = { forumId: 1, discussionId: 2 };
    const writing = runInInjectionContext(page, () => new AddonModForumPostFormData(() => place));
    await writing.findBegun(siteId);
    try {
      await write(writing);
    } finally {
      page.destroy();
    }
  }

  const begin = (post: AddonModForumShownPost, message: string) =>
    visit(async (writing) => {
      await writing.reply(post, 'Re:');
      writing.form.patchValue({ message });
    });

  /** Somebody writes at another post, and then goes on with what they had begun. */
  async function goOn(writing: AddonModForumPostFormData): Promise<void> {
    await writing.reply(nets, 'Re:');
    writing.form.patchValue({ message: 'Mine.' });
    await writing.reply(crabs, 'Re:');
    expect(writing.form.value.message).toBe('Two.');
  }

  it('stay where they were begun, however often somebody goes from one to the other', async () => {
    const photo = { filename: 'a.jpg', fileurl: 'https://school.example/a.jpg' } as CoreFormFile;
    await begin(crabs, 'Two.');
    await visit(async (writing) => {
      await writing.reply(nets, 'Re:');
      writing.form.patchValue({ message: 'Mine.', files: [photo] });
      const found: string[] = [];
      // Where none was begun, it comes along.
      for (const post of [eels, nets, crabs, nets, crabs, nets]) {
        await writing.reply(post, 'Re:');
        found.push(`${writing.form.value.message} ${writing.form.value.files!.length}`);
      }
      expect(found).toEqual(['Mine. 1', 'Mine. 1', 'Two. 0', 'Mine. 1', 'Two. 0', 'Mine. 1']);
    });
  });

  it('keep a file for which the device has no room twice', async () => {
    await begin(crabs, 'Two.');
    const photo = { name: 'a.jpg', fullPath: 'tmp/a.jpg' } as CoreLocalFile;
    vi.spyOn(CoreFileUploader, 'copyFilesToUpload').mockRejectedValue(new Error('No room'));
    vi.spyOn(CoreFileUploader, 'copyFilesToEdit').mockImplementation(async (files) => files);
    const clear = vi.spyOn(CoreFileUploader, 'clearTmpFiles');
    await visit(async (writing) => {
      await writing.reply(nets, 'Re:');
      writing.form.patchValue({ message: 'Mine.', files: [photo] });
      await writing.reply(crabs, 'Re:');
      expect(writing.form.value.files).toEqual([]);
      await writing.reply(nets, 'Re:');
      expect(writing.form.value.files).toEqual([photo]);
      expect(clear).not.toHaveBeenCalledWith([photo]);
    });
  });

  it('leave nothing in the form for a change that was begun, though the site tells nothing', async () => {
    const read = vi.spyOn(AddonModForum, 'getDiscussionPosts');
    read.mockResolvedValue({ posts: [{ ...crabs, message: 'Two.', attachments: [] }] } as never);
    await visit(async (writing) => {
      await writing.edit(crabs);
      writing.form.patchValue({ message: 'Two, or three.' });
    });
    read.mockRejectedValue(new Error('Silence'));
    await visit(async (writing) => {
      await writing.reply(nets, 'Re:');
      writing.form.patchValue({ message: 'Mine.' });
      await writing.edit(crabs);
      expect(writing.form.value.message).toBe('Two, or three.');
      writing.editor.switch();
      expect(writing.form.value.message).toBeNull();
    });
  });

  it('are there after quick taps at several posts', async () => {
    await begin(crabs, 'Two.');
    await begin(nets, 'Three.');
    await visit(async (writing) => {
      await Promise.all([eels, crabs, nets].map((post) => writing.reply(post, 'Re:')));
      await goOn(writing);
    });
  });

  it('are there when somebody began them in another tab', async () => {
    const { state } = TestBed.inject(CORE_DB_CONNECTION);
    await visit(async (writing) => {
      state.next('elsewhere');
      await begin(crabs, 'Two.');
      state.next('owned');
      await vi.waitFor(() => expect(writing.begun.has(crabs.id)).toBe(true));
      await goOn(writing);
    });
  });

  it('are there when somebody typed before they came, and gave that up', async () => {
    await begin(crabs, 'Two.');
    await visit(async (writing) => {
      const opening = writing.reply(crabs, 'Re:');
      writing.form.patchValue({ message: 'Ee' });
      await opening;
      writing.close();
      await goOn(writing);
    });
  });
});
