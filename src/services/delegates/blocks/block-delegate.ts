import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreSiteNavigationOptions } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';

/** A block as the site lists it. Lists that the app makes up hold only names. */
export interface CoreServerBlock {
  /** The kind of block, as in "timeline". */
  name: string;
  instanceid?: number;
  visible?: boolean;
  /** The part of the page where the site shows it. */
  region?: string;
  /** Markup that the site has made. */
  contents?: { title?: string; content?: string; footer?: string };
  /** For the overview of courses: choices of courses that the site offers beside the usual ones. */
  customfilters?: { name: string; courseids: number[] }[];
}

export interface CoreBlockDisplayData {
  /** The key of a text, or a text. */
  title: string;
  class: string;
  component: Type<unknown>;
  /** A path of the site that the block leads to. */
  link?: string;
  linkParams?: Record<string, unknown>;
  navOptions?: CoreSiteNavigationOptions;
}

export interface CoreBlockHandler extends CoreDelegateHandler {
  /** The kind of block that it shows. */
  blockName: string;
  /** How the block is shown on a page, such as that of the course `instanceId`; nothing when it isn't. */
  getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): CoreBlockDisplayData | undefined | Promise<CoreBlockDisplayData | undefined>;
}

/** The blocks that the app can show. */
@Injectable({ providedIn: 'root' })
export class CoreBlockDelegateService extends CoreDelegate<CoreBlockHandler> {
  constructor() {
    super('CoreBlockDelegate', 'blockName');
  }

  /** How to show a block; nothing when the app can't, or when it has no place there. */
  async getBlockDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    await this.ready();

    return this.getHandler(block.name)?.getDisplayData(block, contextLevel, instanceId);
  }

  isBlockSupported(blockName: string): boolean {
    return this.hasHandler(blockName, true);
  }

  /** Whether the app can show at least one of the blocks. */
  hasSupportedBlock(blocks: CoreServerBlock[]): boolean {
    return blocks.some(({ name }) => this.isBlockSupported(name));
  }

  /** Whether a site wants no blocks in the app at all. */
  async areBlocksDisabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).isFeatureDisabled('NoDelegate_SiteBlocks');
  }
}

export const CoreBlockDelegate = makeSingleton(CoreBlockDelegateService);
