import { NgModule } from '@angular/core';

import { CoreChartComponent } from './chart/chart';
import { CoreCollapsibleItemDirective } from './collapsible-item/collapsible-item';
import { CoreCourseImageComponent } from './course-image/course-image';
import { CoreAriaButtonClickDirective } from './directives/aria-button-click';
import { CoreAutoFocusDirective } from './directives/auto-focus';
import { CoreAutoRowsDirective } from './directives/auto-rows';
import { CoreLongPressDirective } from './directives/long-press';
import { CoreSupressEventsDirective } from './directives/suppress-events';
import { CoreDownloadRefreshComponent } from './download-refresh/download-refresh';
import { CoreDynamicComponent } from './dynamic-component/dynamic-component';
import { CoreEmptyBoxComponent } from './empty-box/empty-box';
import { CoreExternalContentDirective } from './external-content/external-content';
import { CoreFabComponent } from './fab/fab';
import { CoreFormatTextComponent } from './format-text/format-text';
import { CoreHorizontalScrollControlsComponent } from './horizontal-scroll/horizontal-scroll-controls';
import { CoreIframeComponent } from './iframe/iframe';
import { CoreLinkDirective } from './link/link';
import { CoreInfiniteLoadingComponent } from './loading/infinite-loading';
import { CoreLoadingComponent } from './loading/loading';
import { CoreMessageComponent } from './message/message';
import { CoreModIconComponent } from './module-icon/module-icon';
import { CoreNavBarButtonsComponent } from './navbar-buttons/navbar-buttons';
import { CoreNavigationBarComponent } from './navigation-bar/navigation-bar';
import { CoreDateDayOrTimePipe } from './pipes/date-day-or-time';
import { CoreDurationPipe } from './pipes/duration';
import { CoreFormatDatePipe } from './pipes/format-date';
import { CoreSecondsToHMSPipe } from './pipes/seconds-to-hms';
import { CoreTimeAgoPipe } from './pipes/time-ago';
import { CoreProgressBarComponent } from './progress-bar/progress-bar';
import { CoreRecaptchaComponent } from './recaptcha/recaptcha';
import { CoreSafeTemplateComponent } from './safe-template/safe-template';
import { CoreSitePickerComponent } from './site-picker/site-picker';
import { CoreSitesListComponent } from './sites-list/sites-list';
import { CoreSpacerComponent } from './spacer/spacer';
import { CoreSplitViewComponent } from './split-view/split-view';
import { CoreStyleComponent } from './style/style';
import { CoreTabsOutletComponent } from './tabs-outlet/tabs-outlet';
import { CoreBSTooltipComponent } from './tooltip/tooltip';
import { CoreUserAvatarComponent } from './user/user-avatar';
import { CoreUserLinkDirective } from './user/user-link';

/** The shared pieces one by one, for what is compiled while the app runs: modules say nothing there. */
export const SHARED_UI = [
  CoreAriaButtonClickDirective,
  CoreAutoFocusDirective,
  CoreAutoRowsDirective,
  CoreBSTooltipComponent,
  CoreChartComponent,
  CoreCollapsibleItemDirective,
  CoreCourseImageComponent,
  CoreDateDayOrTimePipe,
  CoreDownloadRefreshComponent,
  CoreDurationPipe,
  CoreDynamicComponent,
  CoreEmptyBoxComponent,
  CoreExternalContentDirective,
  CoreFabComponent,
  CoreFormatDatePipe,
  CoreFormatTextComponent,
  CoreHorizontalScrollControlsComponent,
  CoreIframeComponent,
  CoreInfiniteLoadingComponent,
  CoreLinkDirective,
  CoreLoadingComponent,
  CoreLongPressDirective,
  CoreMessageComponent,
  CoreModIconComponent,
  CoreNavBarButtonsComponent,
  CoreNavigationBarComponent,
  CoreProgressBarComponent,
  CoreRecaptchaComponent,
  CoreSafeTemplateComponent,
  CoreSecondsToHMSPipe,
  CoreSitePickerComponent,
  CoreSitesListComponent,
  CoreSpacerComponent,
  CoreSplitViewComponent,
  CoreStyleComponent,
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
