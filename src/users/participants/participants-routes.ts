import type { Route } from '@angular/router';

import { itemsBesideList, itemsOnTopOfList } from '@/services/navigation/route-helpers';
import type { CoreScreenRoutes } from '@/services/navigation/route-registries';

/**
 * A course's list of people as one of its tabs, at this path. `personPage` opens for each of them: beside the list where
 * there is room, else as a page of its own.
 */
export function participantsTabRoutes(
  path: string,
  personPage: Pick<Route, 'loadComponent'>,
): CoreScreenRoutes {
  const person = { ...personPage, data: { swipeManagerSource: 'participants' } };

  return {
    children: [
      {
        path,
        loadComponent: () => import('./participants-page').then((m) => m.CoreUserParticipantsPage),
        children: itemsBesideList([{ ...person, path: ':userId' }]),
      },
    ],
    siblings: itemsOnTopOfList([{ ...person, path: ':userId' }], `:courseId/${path}`),
  };
}
