import { deleteItem } from '@/services/sync/item-deletion';
import { TestAccounts } from '@/testing/accounts';
import { AddonBlog } from './blog';
import { AddonBlogOffline, type AddonBlogWrittenEntry, ENTRY } from './blog-offline';
import { AddonBlogSync } from './blog-sync';
import { AddonBlogUnsentWork } from './shown-entry';

it('deletes an entry on the site that was changed while it went out, and marks it until then', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const siteId = await accounts.signIn('https://school.example');
  answers.core_blog_get_entries = () => ({ entries: [], totalentries: 0 });
  answers.core_blog_add_entry = () => ({ entryid: 7 });
  await AddonBlog.getEntries({}, { siteId });
  const write = (subject: string) => {
    const data = { subject, summary: '', hasSameFiles: true } as AddonBlogWrittenEntry;
    return AddonBlogSync.send(ENTRY, { siteId, id: 'new', data });
  };
  const remove = () =>
    deleteItem(ENTRY, { siteId, id: 'new' }, (deletion, toSend) =>
      AddonBlogSync.send(deletion, toSend),
    );
  const show = async () => {
    const { entries } = await AddonBlog.getEntries({}, { siteId });
    const work = await AddonBlogUnsentWork.read(siteId);

    return [...work.getNewEntries({}), ...work.addTo(entries)].map((entry) => [
      entry.subject,
      !!entry.deletion,
    ]);
  };

  await write('Crabs');
  accounts.sites.isOffline = true;
  await write('Crabs and mud');
  await remove();
  expect(await show()).toEqual([['Crabs and mud', true]]);
  await AddonBlogOffline.unmarkEntryAsRemoved(7, siteId);
  expect(await show()).toEqual([['Crabs and mud', false]]);

  accounts.sites.isOffline = false;
  const deleting = vi.fn(() => ({ status: true }));
  answers.core_blog_delete_entry = deleting;
  await remove();
  expect(deleting).toHaveBeenCalledWith({ entryid: 7 }, expect.anything());
  accounts.sites.isOffline = true;
  expect(await show()).toEqual([]);
});
