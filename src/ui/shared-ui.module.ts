import { NgModule } from '@angular/core';

import { CoreCollapsibleItemDirective } from './collapsible-item/collapsible-item';
import { CoreAriaButtonClickDirective } from './directives/aria-button-click';
import { CoreAutoFocusDirective } from './directives/auto-focus';
import { CoreAutoRowsDirective } from './directives/auto-rows';
import { CoreLongPressDirective } from './directives/long-press';
import { CoreSupressEventsDirective } from './directives/suppress-events';
import { CoreEmptyBoxComponent } from './empty-box/empty-box';
import { CoreExternalContentDirective } from './external-content/external-content';
import { CoreFormatTextComponent } from './format-text/format-text';
import { CoreLinkDirective } from './link/link';
import { CoreInfiniteLoadingComponent } from './loading/infinite-loading';
import { CoreLoadingComponent } from './loading/loading';
import { CoreNavBarButtonsComponent } from './navbar-buttons/navbar-buttons';
import { CoreDateDayOrTimePipe } from './pipes/date-day-or-time';
import { CoreDurationPipe } from './pipes/duration';
import { CoreFormatDatePipe } from './pipes/format-date';
import { CoreSecondsToHMSPipe } from './pipes/seconds-to-hms';
import { CoreTimeAgoPipe } from './pipes/time-ago';
import { CoreRecaptchaComponent } from './recaptcha/recaptcha';
import { CoreSitesListComponent } from './sites-list/sites-list';
import { CoreSplitViewComponent } from './split-view/split-view';
import { CoreTabsOutletComponent } from './tabs-outlet/tabs-outlet';
import { CoreUserAvatarComponent } from './user/user-avatar';
import { CoreUserLinkDirective } from './user/user-link';

/** The shared pieces one by one, for what is compiled while the app runs: modules say nothing there. */
export const SHARED_UI = [
  CoreAriaButtonClickDirective,
  CoreAutoFocusDirective,
  CoreAutoRowsDirective,
  CoreCollapsibleItemDirective,
  CoreDateDayOrTimePipe,
  CoreDurationPipe,
  CoreEmptyBoxComponent,
  CoreExternalContentDirective,
  CoreFormatDatePipe,
  CoreFormatTextComponent,
  CoreInfiniteLoadingComponent,
  CoreLinkDirective,
  CoreLoadingComponent,
  CoreLongPressDirective,
  CoreNavBarButtonsComponent,
  CoreRecaptchaComponent,
  CoreSecondsToHMSPipe,
  CoreSitesListComponent,
  CoreSplitViewComponent,
  CoreSupressEventsDirective,
  CoreTabsOutletComponent,
  CoreTimeAgoPipe,
  CoreUserAvatarComponent,
  CoreUserLinkDirective,
] as const;

/**
 * All shared pieces, for the markup of site plug-ins. The app's own screens import the pieces that they use: with this
 * they would load all of them.
 */
@NgModule({ imports: [...SHARED_UI], exports: [...SHARED_UI] })
export class CoreSharedUiModule {}
