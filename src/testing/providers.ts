import { provideTranslateService } from '@ngx-translate/core';

import { databaseTestProviders } from './database';

/** What every unit test has. A test's own providers take precedence. */
export default [databaseTestProviders, provideTranslateService()];
