import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { BehaviorSubject } from 'rxjs';

import {
  type CoreMainMenuDisplayData,
  CoreMainMenuHomeDelegate,
} from '@/services/delegates/main-menu-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreMainMenuHomePage } from './home-page';

it('keeps the tab that a link has opened when the site is updated, and leaves one that is gone', () => {
  TestBed.overrideComponent(CoreMainMenuHomePage, { set: { template: '', imports: [] } });
  const [dashboard, site] = ['dashboard', 'site'].map((page) => ({ page, title: page, icon: '' }));
  const tabs = new BehaviorSubject<CoreMainMenuDisplayData[]>([dashboard, site]);
  vi.spyOn(CoreMainMenuHomeDelegate, 'getHandlersObservable').mockReturnValue(tabs);
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('mine');
  vi.spyOn(CoreSites, 'getRequiredCurrentSite').mockReturnValue({
    getSiteName: async () => 'School',
  } as never);
  vi.spyOn(CoreNavigator, 'getCurrentRoute').mockReturnValue(new ActivatedRoute());
  vi.spyOn(CoreNavigator, 'getCurrentPath').mockReturnValue('/main/home/site;sectionNumber=1');
  const open = vi.spyOn(CoreNavigator, 'openInnerPage').mockResolvedValue(true);

  TestBed.createComponent(CoreMainMenuHomePage);
  tabs.next([dashboard, site]);
  expect(open).not.toHaveBeenCalled();
  tabs.next([dashboard]);
  expect(open.mock.calls.map(([page]) => page)).toEqual(['/main/home/dashboard']);
});
