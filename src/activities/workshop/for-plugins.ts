import type { Type } from '@angular/core';

import { AddonModWorkshopAssessmentComponent } from './assessment/assessment';
import { AddonModWorkshopAssessmentStrategyComponent } from './assessment/assessment-form';
import { AddonModWorkshopIndexComponent } from './index/workshop-index';
import { WorkshopHelperForPlugins } from './plugin-services/helper';
import { WorkshopOfflineForPlugins } from './plugin-services/offline';
import { WorkshopForPlugins } from './plugin-services/workshop';
import { AddonWorkshopAssessmentStrategyDelegateService } from './strategies/strategies';
import { AddonModWorkshopSubmissionComponent } from './submission/submission';
import { AddonModWorkshopSyncProvider } from './workshop-sync';

/** The services of workshops that scripts of site plug-ins may use, by their names. */
export async function getModWorkshopServices(): Promise<Record<string, Type<unknown>>> {
  return {
    AddonModWorkshopProvider: WorkshopForPlugins,
    AddonModWorkshopOfflineProvider: WorkshopOfflineForPlugins,
    AddonModWorkshopSyncProvider,
    AddonModWorkshopHelperProvider: WorkshopHelperForPlugins,
    AddonWorkshopAssessmentStrategyDelegateService,
  };
}

/** Components that their markup may use. They stand one by one, since a module gives compiled markup nothing. */
export async function getModWorkshopComponentModules(): Promise<Type<unknown>[]> {
  return [
    AddonModWorkshopIndexComponent,
    AddonModWorkshopSubmissionComponent,
    AddonModWorkshopAssessmentComponent,
    AddonModWorkshopAssessmentStrategyComponent,
  ];
}
