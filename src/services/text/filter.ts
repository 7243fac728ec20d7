import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { chooseLanguage } from './multilang';
import { onOneLine } from './one-line';
import { CoreText } from './text';

export interface CoreFilterOptions {
  /** Answers the text without markup. */
  clean?: boolean;
  /** With `clean`: on one line. */
  singleLine?: boolean;
  /** False: applies no filters. */
  filter?: boolean;
  courseId?: number;
  /** Whether the site sent the text without applying its filters. */
  wsNotFiltered?: boolean;
}

/** What the app can do to a site's texts, by the name of the filter. */
const FILTERS = { multilang: chooseLanguage };

export type CoreFilterName = keyof typeof FILTERS;

/** Prepares texts of a site for being shown. Markup still has to go through `CoreSanitizer`. */
@Injectable({ providedIn: 'root' })
export class CoreFilterProvider {
  /** The text with the filters applied, and without markup when asked. */
  async formatText(
    text: string,
    options: CoreFilterOptions = {},
    filters: CoreFilterName[] = [],
    _siteId?: string,
  ): Promise<string> {
    const filtered =
      options.filter === false
        ? text
        : filters.reduce((result, filter) => FILTERS[filter](result), text);

    if (!options.clean) {
      return filtered;
    }

    return options.singleLine ? onOneLine(filtered) : CoreText.cleanTags(filtered);
  }
}

export const CoreFilter = makeSingleton(CoreFilterProvider);

/** Knows which filters apply where. */
@Injectable({ providedIn: 'root' })
export class CoreFilterHelperProvider {
  /** The text as it is shown in a context, such as "course" with the id of the course. */
  async getFiltersAndFormatText(
    text: string,
    _contextLevel: string,
    _instanceId: number,
    options?: CoreFilterOptions,
    siteId?: string,
  ): Promise<{ text: string; filters: CoreFilterName[] }> {
    // Texts without the markup of a filter aren't changed by it, so all are applied everywhere.
    const filters = Object.keys(FILTERS) as CoreFilterName[];

    return { text: await CoreFilter.formatText(text, options, filters, siteId), filters };
  }
}

export const CoreFilterHelper = makeSingleton(CoreFilterHelperProvider);
