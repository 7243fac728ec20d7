import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

test('The id of a deleted entry never comes again', async () => {
  const site = new DemoSiteControl(`${sites.current}/deleted-entries`);
  const add = async (concept: string) => {
    const text = { concept, definition: 'A word.', categoryid: 0, aliases: [], attachmentsid: 0 };
    const entry = { glossaryid: 1, ...text };
    return (await site.callAs('teacher', 'mod_glossary_add_entry', entry)).entryid;
  };
  const entryid = await add('Jetty');
  await site.callAs('teacher', 'mod_glossary_delete_entry', { entryid });

  assert.ok((await add('Pier')) > entryid);
});
