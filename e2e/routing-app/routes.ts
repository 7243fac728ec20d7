import { inject, Injector, Type } from '@angular/core';
import { Route, Routes, UrlTree } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { CoreApp } from '@/services/navigation/app';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  buildRegExpUrlMatcher,
  screenConditionalRoutes,
} from '@/services/navigation/route-helpers';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import { CoreSites } from '@/services/sites/sites';
import { FormPage, InnerPage, ListPage, MainPage, PlainPage, TabsPage } from './pages';

const items: Routes = [
  { path: 'edit/:id', component: FormPage, canDeactivate: [canLeaveGuard] },
  { path: ':id', component: PlainPage },
];

const itemsBelow = (path: string) =>
  items.map((item) => ({ ...item, path: `${path}/${item.path}` }));

/** A list: its items are shown beside it on a tablet, and are pages of their own on a phone. */
const list = (path: string): Routes => [
  ...screenConditionalRoutes([{ path, component: ListPage }], () => CoreScreen.isMobile),
  ...screenConditionalRoutes(
    [{ path, component: ListPage, children: items }],
    () => CoreScreen.isTablet,
  ),
];

/** Pages that open in every tab. */
export const tabRoutes: Routes = [
  {
    // In a course, a list is one of the inner tabs.
    matcher: buildRegExpUrlMatcher(/^course(\/deep)*/),
    children: [
      {
        path: ':courseId',
        component: TabsPage,
        children: [...list('first'), { path: 'second', component: InnerPage }],
      },
      ...screenConditionalRoutes(itemsBelow(':courseId/first'), () => CoreScreen.isMobile),
    ],
  },
  ...list('list'),
  ...screenConditionalRoutes(itemsBelow('list'), () => CoreScreen.isMobile),
  {
    path: 'user',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'profile' },
      { path: 'profile', component: PlainPage },
    ],
  },
  { path: 'form', component: FormPage, canDeactivate: [canLeaveGuard] },
  { path: 'unreachable', loadComponent: () => new Promise(() => {}) },
  // Has a tab of its own as well.
  { path: 'tools', component: PlainPage },
];

const tab = (name: string, component: Type<unknown>, children?: Routes): Route => ({
  path: name,
  loadChildren: () =>
    composeTabRoutes(inject(Injector), { component, children, data: { mainMenuTabRoot: name } }),
});

export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'main' },
  {
    path: 'main',
    component: MainPage,
    canActivate: [() => CoreSites.isLoggedIn() || CoreNavigator.redirectTo('/login')],
    children: [
      tab('home', TabsPage, [
        { path: 'first', component: InnerPage },
        { path: 'second', component: InnerPage },
      ]),
      tab('tools', PlainPage),
      {
        // Its first page depends on the site.
        path: 'messages',
        loadChildren: () => [
          { path: 'index', component: PlainPage, data: { mainMenuTabRoot: 'messages' } },
          ...composeTabRoutes(inject(Injector), {
            pathMatch: 'full',
            component: PlainPage,
            canActivate: [() => CoreNavigator.redirectTo('/main/messages/index')],
          }),
        ],
      },
    ],
  },
  {
    path: 'login',
    canActivate: [followRedirect],
    children: [
      { path: '', pathMatch: 'full', component: PlainPage },
      { path: 'credentials', component: PlainPage },
    ],
  },
];

/** As the login screens do: a logout may go on with another account. */
async function followRedirect(): Promise<boolean | UrlTree> {
  const { siteId, ...redirect } = CoreApp.consumeMemoryRedirect() ?? {};
  const isLoaded = !!siteId && (await CoreSites.loadSite(siteId));

  return !isLoaded || CoreNavigator.redirectTo('/main', redirect);
}
