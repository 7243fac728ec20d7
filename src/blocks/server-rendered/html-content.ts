import { Directive, Input } from '@angular/core';

import type { CoreServerBlock } from '@/services/delegates/blocks/block-delegate';

/** What blocks have in common whose content the site has made already. There is nothing to load. */
@Directive()
export abstract class CoreBlockHtmlContentComponent {
  @Input({ required: true }) block!: CoreServerBlock;
  @Input() contextLevel!: string;
  @Input() instanceId!: number;
  /** The key of a text, or a text of the site. */
  @Input() title = '';

  protected get footer(): string | undefined {
    return this.block.contents?.footer;
  }
}
