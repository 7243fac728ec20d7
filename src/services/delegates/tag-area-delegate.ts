import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';

export interface CoreTagAreaHandler extends CoreDelegateHandler {
  /** The component and the kind of item, as in "mod_book/book_chapters". */
  type: string;
  /** Turns a page of tagged items, which the site sends as markup, into what the component shows. */
  parseContent(content: string): unknown[] | Promise<unknown[]>;
  /** The component that shows the items, given as its input `items`. */
  getComponent(): Type<unknown> | Promise<Type<unknown>>;
}

/** The places of a site whose contents can be tagged. */
@Injectable({ providedIn: 'root' })
export class CoreTagAreaDelegateService extends CoreDelegate<CoreTagAreaHandler> {
  constructor() {
    super('CoreTagAreaDelegate', 'type');
  }

  /** The items in the markup of an area; none when the app doesn't know the area. */
  async parseContent(component: string, itemType: string, content: string): Promise<unknown[]> {
    await this.ready();

    return (await this.getHandler(`${component}/${itemType}`)?.parseContent(content)) ?? [];
  }

  /** The key of the area's name. */
  getDisplayNameKey(component: string, itemType: string): string {
    return component === 'core'
      ? `core.tag.tagarea_${itemType}`
      : `addon.${component}.tagarea_${itemType}`;
  }

  /** The component that shows the items of an area, if the app knows the area. */
  async getComponent(component: string, itemType: string): Promise<Type<unknown> | undefined> {
    await this.ready();

    return this.getHandler(`${component}/${itemType}`)?.getComponent();
  }
}

export const CoreTagAreaDelegate = makeSingleton(CoreTagAreaDelegateService);
