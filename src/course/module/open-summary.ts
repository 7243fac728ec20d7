import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreModals } from '@/services/dialogs/modals';
import type {
  CoreCourseModuleSummaryDisplayOptions,
  CoreCourseModuleSummaryResult,
} from './module-summary';

/** Opens all that is known of a module in a panel. Answers whether the page behind it should read the module again. */
export async function openModuleSummary(summary: {
  module: CoreCourseModuleData;
  courseId: number;
  description?: string;
  component?: string;
  displayOptions?: CoreCourseModuleSummaryDisplayOptions;
}): Promise<boolean> {
  const { CoreCourseModuleSummaryComponent } = await import('./module-summary');
  const result = await CoreModals.openSideModal<CoreCourseModuleSummaryResult>({
    component: CoreCourseModuleSummaryComponent,
    componentProps: { moduleId: summary.module.id, ...summary },
  });

  return result?.action === 'refresh';
}
