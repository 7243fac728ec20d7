import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRedirectData } from '@/services/sites/redirect';

/** Where people want to go once they are signed in, as the screen shown was told. */
export function readRedirect(): CoreRedirectData {
  return {
    redirectPath: CoreNavigator.getRouteParam('redirectPath'),
    redirectOptions: CoreNavigator.getRouteParam('redirectOptions'),
    urlToOpen: CoreNavigator.getRouteParam('urlToOpen'),
  };
}
