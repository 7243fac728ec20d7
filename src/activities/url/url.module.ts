import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModUrlModuleHandler } from './url-handlers';

@NgModule({
  providers: [provideActivity(AddonModUrlModuleHandler, { instanceIdParam: 'u' })],
})
export class AddonModUrlModule {}
