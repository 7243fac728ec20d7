import { Injectable } from '@angular/core';

import { CoreTextProvider } from './text';

/** `CoreText` under the name that scripts of site plug-ins ask for. The app itself uses `CoreText`. */
@Injectable({ providedIn: 'root' })
export class CoreTextUtilsProvider extends CoreTextProvider {}
