import {
  AsyncPipe,
  DatePipe,
  DecimalPipe,
  JsonPipe,
  KeyValuePipe,
  LowerCasePipe,
  NgClass,
  NgForOf,
  NgIf,
  NgStyle,
  NgSwitch,
  NgSwitchCase,
  NgSwitchDefault,
  NgTemplateOutlet,
  PercentPipe,
  SlicePipe,
  TitleCasePipe,
  UpperCasePipe,
} from '@angular/common';
import type { Type } from '@angular/core';
import {
  CheckboxControlValueAccessor,
  DefaultValueAccessor,
  EmailValidator,
  FormArrayName,
  FormControlDirective,
  FormControlName,
  FormGroupDirective,
  FormGroupName,
  MaxLengthValidator,
  MaxValidator,
  MinLengthValidator,
  MinValidator,
  NgControlStatus,
  NgControlStatusGroup,
  NgForm,
  NgModel,
  NgSelectOption,
  NumberValueAccessor,
  PatternValidator,
  RadioControlValueAccessor,
  RangeValueAccessor,
  RequiredValidator,
  SelectControlValueAccessor,
  SelectMultipleControlValueAccessor,
} from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';

import { getModWorkshopComponentModules } from '@/activities/workshop/for-plugins';
import { CoreCourseSectionComponent } from '@/course/contents/course-section';
import { getCourseStandaloneComponents } from '@/course/for-plugins';
import { CoreCourseDownloadModuleMainFileDirective } from '@/course/module/download-main-file';
import { CoreCourseModuleInfoComponent } from '@/course/module/module-info';
import { CoreCourseModuleComponent } from '@/course/module/module-item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { SHARED_UI } from '@/ui/shared-ui.module';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import { SITE_PLUGINS_DIRECTIVES } from '../directives/directives.module';
import { getSitePluginsExportedObjects } from './exported-objects';
import { KIT_PIECES } from './kit-pieces';

const COMMON_PIECES = [
  AsyncPipe,
  DatePipe,
  DecimalPipe,
  JsonPipe,
  KeyValuePipe,
  LowerCasePipe,
  NgClass,
  NgForOf,
  NgIf,
  NgStyle,
  NgSwitch,
  NgSwitchCase,
  NgSwitchDefault,
  NgTemplateOutlet,
  PercentPipe,
  SlicePipe,
  TitleCasePipe,
  UpperCasePipe,
];

const FORM_PIECES = [
  CheckboxControlValueAccessor,
  DefaultValueAccessor,
  EmailValidator,
  FormArrayName,
  FormControlDirective,
  FormControlName,
  FormGroupDirective,
  FormGroupName,
  MaxLengthValidator,
  MaxValidator,
  MinLengthValidator,
  MinValidator,
  NgControlStatus,
  NgControlStatusGroup,
  NgForm,
  NgModel,
  NgSelectOption,
  NumberValueAccessor,
  PatternValidator,
  RadioControlValueAccessor,
  RangeValueAccessor,
  RequiredValidator,
  SelectControlValueAccessor,
  SelectMultipleControlValueAccessor,
];

/** The components, directives and pipes that markup of plug-ins may use. One by one: a built module has forgotten its own. */
export async function getMarkupPieces(): Promise<Type<unknown>[]> {
  const pieces = [
    ...COMMON_PIECES,
    ...FORM_PIECES,
    ...KIT_PIECES,
    ...SHARED_UI,
    ...SITE_PLUGINS_DIRECTIVES,
    ...(await getCourseStandaloneComponents()),
    ...(await getModWorkshopComponentModules()),
    ...Object.values(await getSitePluginsExportedObjects()),
    CoreCourseDownloadModuleMainFileDirective,
    CoreCourseModuleComponent,
    CoreCourseModuleInfoComponent,
    CoreCourseSectionComponent,
    CoreNoticeComponent,
    CoreSitePluginsPluginContentComponent,
    TranslatePipe,
  ];

  return [...new Set<Type<unknown>>(pieces)];
}
