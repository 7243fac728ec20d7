import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModWikiPage, AddonModWikiRecord } from './wiki.contract';
import { withPart } from './wiki-answers';
import { AddonModWiki } from './wiki-service';
import { AddonModWikiSync, changeId, PAGE } from './wiki-sync';

it.each([
  ['', 'New'],
  ['Crabs', '<p>Coast</p>New<h2>Eels</h2>'],
  [
    'Crabs (2)',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4>New<h2>Eels</h2>',
  ],
  [
    'Eels',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p>New',
  ],
  [
    'Gone',
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p><h2>Eels</h2>',
  ],
])('shows what was just written in the section "%s"', (section, expected) => {
  const page =
    '<p>Coast</p><h2>Crabs <a class="wiki_edit_section">Edit</a></h2><h4>Legs</h4><h3>Crabs</h3><p>More</p><h2>Eels</h2>';

  expect(withPart(page, section, 'New')).toBe(expected);
});

describe('What was just written in a wiki, while the site can’t be asked', () => {
  const owner = { wikiid: 7, groupid: 1, userid: 0 };
  const FILES = 'https://school.example/pluginfile/9/mod_wiki/attachments/3/';
  const options = { cmId: 130, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST };
  let accounts: TestAccounts;
  let siteId: string;

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn('https://school.example');
    const { answers } = accounts.sites;
    const subwiki = { ...owner, id: 3, name: 'Reef', canedit: true };
    const pages = [{ id: 50, title: 'River', timecreated: 1 }];
    answers.mod_wiki_get_wiki = () =>
      ({
        ...{ id: 7, cmid: 130, course: 2 },
        subwikis: [
          { ...subwiki, pages },
          { ...subwiki, id: 4, groupid: 2, pages: [] },
        ],
      }) as Partial<AddonModWikiRecord> as AddonModWikiRecord;
    answers.mod_wiki_get_page = ({ pageid: id }) =>
      ({
        ...{ ...owner, id, title: 'River' },
        cachedcontent: '<p>With <a class="wiki_newentry" href="#">Crabs</a></p><h2>Banks</h2>',
      }) as AddonModWikiPage;
    answers.mod_wiki_get_page_for_editing = ({ section }) => ({
      ...{ title: 'River', timemodified: 1 },
      content: `${section ? '' : '<p>With [[Crabs]]</p>'}<h2>Banks</h2>`,
      files: [{ filename: 'reed.png', fileurl: FILES + 'reed.png' } as SiteFile],
    });
    await AddonModWiki.getWiki(130);
    await AddonModWiki.getPageContents(50, options);
    await AddonModWiki.getPageForEditing(130, 50, '', siteId);
    await AddonModWiki.getPageForEditing(130, 50, 'Banks', siteId);
    answers.mod_wiki_new_page = () => ({ pageid: 60, timemodified: 2 });
    answers.mod_wiki_edit_page = ({ pageid }) => ({ pageid });
  });

  const save = async (id: string, title: string, content: string) => {
    const data = { ...owner, title, content, timemodified: 1, editid: 'edit' };
    await AddonModWikiSync.send(PAGE, { id, instance: 7, data });
    accounts.sites.isOffline = true;
  };

  it('has a new page on the map of its group, and others lead there', async () => {
    await save('new 1', 'Crabs', '<p>By the [[river]], not in the [[Sea]]</p>');
    const { subwikis } = await AddonModWiki.getWiki(130, options);
    expect(subwikis.map(({ pages }) => pages.map(({ title }) => title))).toEqual([
      ['River', 'Crabs'],
      [],
    ]);
    const { cachedcontent } = await AddonModWiki.getPageContents(60, options);
    expect(cachedcontent).toMatch(/wiki_page"[^>]*>river.*wiki_newentry"[^>]*>Sea/);
    const river = await AddonModWiki.getPageContents(50, options);
    expect(river.cachedcontent).toContain('<a class="wiki_page" href="#">Crabs</a>');
    expect(await AddonModWiki.getPageForEditing(130, 60, '', siteId)).toMatchObject({
      title: 'Crabs',
      content: expect.stringContaining('[[Sea]]'),
    });
  });

  it('has a changed section in its page, with the pictures', async () => {
    const changed = '<h2>Banks</h2><img src="@@PLUGINFILE@@/reed.png">';
    await save(changeId(50, 'Banks'), 'River', changed);
    const { cachedcontent } = await AddonModWiki.getPageContents(50, options);
    expect(cachedcontent).toMatch(/^<p>With /);
    expect(cachedcontent).toContain(`<img src="${FILES}reed.png">`);
    for (const [section, content] of [
      ['', `<p>With [[Crabs]]</p>${changed}`],
      ['Banks', changed],
    ]) {
      const page = await AddonModWiki.getPageForEditing(130, 50, section, siteId);
      expect(page.content).toBe(content);
    }
  });
});
