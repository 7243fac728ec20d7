import { CoreSites } from '@/services/sites/sites';
import { CoreReportBuilder } from './report-builder';
import { CoreReportBuilderReportsSource } from './reports-source';

it('puts the reports that were changed last first, also those of later pages', async () => {
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('mine');
  const pages = [[20, 30], [40, 10], []];
  vi.spyOn(CoreReportBuilder, 'getReports').mockImplementation(async (page = 0) =>
    pages[page].map((timemodified) => ({
      id: timemodified,
      name: '',
      sourcename: '',
      timemodified,
    })),
  );
  const source = new CoreReportBuilderReportsSource();
  await source.load();
  await source.load();
  expect(source.isCompleted()).toBe(false);
  await source.load();
  expect(source.isCompleted()).toBe(true);
  expect(source.getItems()!.map(({ id }) => id)).toEqual([40, 30, 20, 10]);
});
