import { booleanAttribute, Directive, input } from '@angular/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { onByDefault } from '@/ui/flag-input';
import type {
  CoreSitePluginsArgs,
  CoreSitePluginsOtherDataChoice,
  CoreSitePluginsPreSets,
} from '../siteplugins';
import { CoreSitePluginsCallWSOnClickBaseDirective } from './call-ws-on-click-base';
import { type NewContentInputs, showNewContent } from './show-new-content';

/** Calls a function of the site at a tap, then opens content that has the answer among its arguments. */
@Directive({ selector: '[core-site-plugins-call-ws-new-content]' })
export class CoreSitePluginsCallWSNewContentDirective
  extends CoreSitePluginsCallWSOnClickBaseDirective
  implements NewContentInputs
{
  readonly component = input<string>();
  readonly method = input<string>();
  readonly args = input<CoreSitePluginsArgs>();
  readonly title = input<string>();
  readonly samePage = input(false, { transform: booleanAttribute });
  readonly useOtherData = input<CoreSitePluginsOtherDataChoice>();
  readonly jsData = input<Record<string, unknown> | boolean>();
  readonly ptrEnabled = input(true, { transform: onByDefault });
  readonly newContentPreSets = input<CoreSitePluginsPreSets>();

  protected override async succeed(answer: unknown): Promise<void> {
    if (!this.samePage() && !(await CoreNavigator.isInSight(this.place))) {
      return;
    }
    const args = {
      ...this.gather(this.args(), this.useOtherData()),
      ...(typeof answer === 'object' && answer),
    };
    showNewContent(this, args, this.newContentPreSets());
  }
}
