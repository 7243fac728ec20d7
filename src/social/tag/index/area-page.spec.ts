import { TestBed } from '@angular/core/testing';

import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreTag } from '../tag';
import type { CoreTagAreaResult } from '../tag.contract';
import { CoreTagIndexAreaPage } from './area-page';

it('shows each item once, also to those who come back, and while others tag something', async () => {
  TestBed.overrideComponent(CoreTagIndexAreaPage, { set: { template: '', imports: [] } });
  const contents = ['newest older', 'older oldest'];
  const read = async (page: number) =>
    ({ content: contents[page], nextpageurl: page ? '' : 'next' }) as CoreTagAreaResult;
  const firstPage = await read(0);
  let isSilent = false;
  vi.spyOn(CoreTag, 'getTagIndexPerArea').mockImplementation(async (...params) => {
    const [page, options] = params.slice(7) as [number, { readingStrategy?: unknown }];
    const isStored = options.readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST;

    return isSilent && !isStored ? new Promise(() => {}) : [await read(page)];
  });
  vi.spyOn(CoreTagAreaDelegate, 'parseContent').mockImplementation(async (_, __, text) =>
    text.split(' '),
  );
  vi.spyOn(CoreTagAreaDelegate, 'getComponent').mockResolvedValue(undefined);
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('mine');
  vi.spyOn(CoreNavigator, 'getRouteParam').mockImplementation((name) =>
    name === 'firstPage' ? firstPage : undefined,
  );
  vi.spyOn(CoreNavigator, 'getRouteNumberParam').mockReturnValue(undefined);
  vi.spyOn(CoreNavigator, 'getRouteBooleanParam').mockReturnValue(undefined);

  const fixture = TestBed.createComponent(CoreTagIndexAreaPage);
  fixture.autoDetectChanges();
  const { area } = fixture.componentInstance;
  await vi.waitFor(() => expect(area.value()?.items).toEqual(['newest', 'older']));
  await fixture.componentInstance.loadMore(() => {});
  expect(area.value()?.items).toEqual(['newest', 'older', 'oldest']);

  await area.reread();
  isSilent = true;
  const reads = area.reads();
  void area.reread();
  await vi.waitFor(() => expect(area.reads()).toBeGreaterThan(reads));
  expect(area.value()?.items).toEqual(['newest', 'older', 'oldest']);
});
