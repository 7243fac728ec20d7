import {
  createEnvironmentInjector,
  EnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';

import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModForumShownPost } from '../../forum-helper';
import { AddonModForumPostFormData } from './writing';

it('leaves each reply where it was begun, however often somebody goes from one to the other', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const visit = async (write: (writing: AddonModForumPostFormData) => Promise<void>) => {
    const page = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
    const place = { forumId: 1, discussionId: 2 };
    const writing = runInInjectionContext(page, () => new AddonModForumPostFormData(() => place));
    await writing.findBegun(siteId);
    await write(writing);
    page.destroy();
  };
  // A large file takes a while.
  const keep = CoreOfflineSend.run.bind(CoreOfflineSend);
  vi.spyOn(CoreOfflineSend, 'run').mockImplementation((work, toKeep) =>
    CoreWait.wait(50).then(() => keep(work, toKeep)),
  );
  const photo = { filename: 'a.jpg', fileurl: 'https://school.example/a.jpg' } as CoreFormFile;
  const [crabs, nets] = [3, 4].map((id) => ({ id }) as AddonModForumShownPost);
  await visit(async (writing) => {
    await writing.reply(crabs, 'Re: Crabs');
    writing.form.patchValue({ message: 'Two.' });
  });
  await visit(async (writing) => {
    await writing.reply(nets, 'Re: Nets');
    writing.form.patchValue({ message: 'Mine.', files: [photo] });
    const found: unknown[] = [];
    for (const post of [crabs, nets, crabs]) {
      await writing.reply(post, 'Re:');
      found.push(writing.form.value.message, writing.form.value.files!.length);
    }
    expect(found).toEqual(['Two.', 0, 'Mine.', 1, 'Two.', 0]);
  });
  vi.restoreAllMocks();
});
