import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { newItemId } from '@/services/sync/item-ids';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModGlossaryRecord } from './glossary.contract';
import { AddonModGlossary } from './glossary-service';
import { AddonModGlossarySync, ENTRY } from './glossary-sync';

it.each([true, false])(
  'has an entry wait for its approval where that is so: %s',
  async (approval) => {
    const accounts = new TestAccounts();
    const { sites } = accounts;
    await accounts.signIn('https://school.example');
    sites.answers.mod_glossary_get_glossary = () =>
      ({ id: 7, cmid: 130, approval, entries: [] }) as unknown as AddonModGlossaryRecord;
    await AddonModGlossary.getGlossary(130);
    sites.answers = { mod_glossary_add_entry: () => ({ entryid: 60 }) };

    const text = { concept: 'Crab', definition: '<p>It walks</p>', aliases: [], categoryid: 0 };
    const base = { timemodified: 0, editid: 'edit', hasSameFiles: true };
    await AddonModGlossarySync.send(ENTRY, {
      ...{ id: newItemId(), instance: 7 },
      data: { ...base, ...text, glossaryid: 7 },
    });
    const { entries } = await AddonModGlossary.getGlossary(130, {
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    expect(entries).toMatchObject([{ id: 60, concept: 'Crab', approved: !approval }]);
  },
);
