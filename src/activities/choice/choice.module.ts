import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModChoiceModuleHandler } from './choice-handlers';

@NgModule({ providers: [provideActivity(AddonModChoiceModuleHandler)] })
export class AddonModChoiceModule {}
