import { NgModule } from '@angular/core';

import { CoreChartComponent } from './chart/chart';
import { CoreCollapsibleItemDirective } from './collapsible-item/collapsible-item';
import { CoreCollapsibleFooterDirective } from './collapsible/collapsible-footer';
import { CoreCollapsibleTitleDirective } from './collapsible/collapsible-title';
import { CoreContextMenuComponent } from './context-menu/context-menu';
import { CoreContextMenuItemDirective } from './context-menu/context-menu-item';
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
import { CoreAttachmentsComponent } from './files/attachments';
import { CoreFileComponent } from './files/file';
import { CoreFilesComponent } from './files/files';
import { CoreLocalFileComponent } from './files/local-file';
import { CoreButtonWithSpinnerComponent } from './form-controls/button-with-spinner';
import { CoreComboboxComponent } from './form-controls/combobox';
import { CoreDateTimeComponent } from './form-controls/date-time';
import { CoreGroupSelectorComponent } from './form-controls/group-selector';
import { CoreInputErrorsComponent } from './form-controls/input-errors';
import { CoreMarkRequiredComponent } from './form-controls/mark-required';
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
import { CoreBytesToSizePipe } from './pipes/bytes-to-size';
import { CoreDateDayOrTimePipe } from './pipes/date-day-or-time';
import { CoreDurationPipe } from './pipes/duration';
import { CoreFormatDatePipe } from './pipes/format-date';
import { CoreSecondsToHMSPipe } from './pipes/seconds-to-hms';
import { CoreTimeAgoPipe } from './pipes/time-ago';
import { CoreProgressBarComponent } from './progress-bar/progress-bar';
import { CoreRecaptchaComponent } from './recaptcha/recaptcha';
import { CoreRichTextEditorComponent } from './rich-text-editor/rich-text-editor';
import { CoreSafeTemplateComponent } from './safe-template/safe-template';
import { CoreSearchBoxComponent } from './search-box/search-box';
import { CoreSendMessageFormComponent } from './send-message-form/send-message-form';
import { CoreSitePickerComponent } from './site-picker/site-picker';
import { CoreSitesListComponent } from './sites-list/sites-list';
import { CoreSpacerComponent } from './spacer/spacer';
import { CoreSplitViewComponent } from './split-view/split-view';
import { CoreStyleComponent } from './style/style';
import { CoreSwipeNavigationDirective } from './swipe-navigation/swipe-navigation';
import { CoreSwipeSlidesComponent } from './swipe-slides/swipe-slides';
import { CoreTabsOutletComponent } from './tabs-outlet/tabs-outlet';
import { CoreTabComponent } from './tabs/tab';
import { CoreTabsComponent } from './tabs/tabs';
import { CoreChronoComponent } from './timer/chrono';
import { CoreTimerComponent } from './timer/timer';
import { CoreBSTooltipComponent } from './tooltip/tooltip';
import { CoreUserTourDirective } from './tours/user-tour';
import { CoreUserAvatarComponent } from './user/user-avatar';
import { CoreUserLinkDirective } from './user/user-link';

/** The shared pieces one by one, for what is compiled while the app runs: modules say nothing there. */
export const SHARED_UI = [
  CoreAriaButtonClickDirective,
  CoreAttachmentsComponent,
  CoreAutoFocusDirective,
  CoreAutoRowsDirective,
  CoreBSTooltipComponent,
  CoreButtonWithSpinnerComponent,
  CoreBytesToSizePipe,
  CoreChartComponent,
  CoreChronoComponent,
  CoreCollapsibleFooterDirective,
  CoreCollapsibleItemDirective,
  CoreCollapsibleTitleDirective,
  CoreComboboxComponent,
  CoreContextMenuComponent,
  CoreContextMenuItemDirective,
  CoreCourseImageComponent,
  CoreDateDayOrTimePipe,
  CoreDateTimeComponent,
  CoreDownloadRefreshComponent,
  CoreDurationPipe,
  CoreDynamicComponent,
  CoreEmptyBoxComponent,
  CoreExternalContentDirective,
  CoreFabComponent,
  CoreFileComponent,
  CoreFilesComponent,
  CoreFormatDatePipe,
  CoreFormatTextComponent,
  CoreGroupSelectorComponent,
  CoreHorizontalScrollControlsComponent,
  CoreIframeComponent,
  CoreInfiniteLoadingComponent,
  CoreInputErrorsComponent,
  CoreLinkDirective,
  CoreLoadingComponent,
  CoreLocalFileComponent,
  CoreLongPressDirective,
  CoreMarkRequiredComponent,
  CoreMessageComponent,
  CoreModIconComponent,
  CoreNavBarButtonsComponent,
  CoreNavigationBarComponent,
  CoreProgressBarComponent,
  CoreRecaptchaComponent,
  CoreRichTextEditorComponent,
  CoreSafeTemplateComponent,
  CoreSearchBoxComponent,
  CoreSecondsToHMSPipe,
  CoreSendMessageFormComponent,
  CoreSitePickerComponent,
  CoreSitesListComponent,
  CoreSpacerComponent,
  CoreSplitViewComponent,
  CoreStyleComponent,
  CoreSupressEventsDirective,
  CoreSwipeNavigationDirective,
  CoreSwipeSlidesComponent,
  CoreTabComponent,
  CoreTabsComponent,
  CoreTabsOutletComponent,
  CoreTimeAgoPipe,
  CoreTimerComponent,
  CoreUserAvatarComponent,
  CoreUserLinkDirective,
  CoreUserTourDirective,
] as const;

/**
 * All shared pieces, for the markup of site plug-ins. The app's own screens import the pieces that they use: with this
 * they would load all of them.
 */
@NgModule({ imports: [...SHARED_UI], exports: [...SHARED_UI] })
export class CoreSharedUiModule {}
