import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

test('What somebody has given later stays, also that they have taken it back', async () => {
  const site = new DemoSiteControl(`${sites.current}/late-ratings`);
  const now = Date.now() / 1000;
  const poster = {
    ...{ contextlevel: 'course', instanceid: 2, component: 'local_tryout', ratingarea: 'picture' },
    ...{ itemid: 3, rateduserid: 6, scaleid: 100, aggregation: 3 },
  };
  const rate = async (rating: number | null, time?: number) => {
    const params = { ...poster, rating, time };
    const answer = await site.callAs('student', 'core_rating_add_rating', params);

    return [answer.overtaken, answer.rating];
  };
  assert.deepEqual(await rate(50, now - 60), [false, 50]);
  assert.deepEqual(await rate(70, now - 90), [true, 50]);
  assert.deepEqual(await rate(null), [false, undefined]);
  assert.deepEqual(await rate(70, now - 10), [true, undefined]);
});
