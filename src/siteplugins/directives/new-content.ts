import { booleanAttribute, Directive, input } from '@angular/core';

import { onByDefault } from '@/ui/flag-input';
import type {
  CoreSitePluginsArgs,
  CoreSitePluginsOtherDataChoice,
  CoreSitePluginsPreSets,
} from '../siteplugins';
import { CoreSitePluginsBaseDirective } from './base';
import { type NewContentInputs, showNewContent } from './show-new-content';

/** Opens other content at a tap. */
@Directive({ selector: '[core-site-plugins-new-content]', host: { '(click)': 'onTap($event)' } })
export class CoreSitePluginsNewContentDirective
  extends CoreSitePluginsBaseDirective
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
  /** The name of a form whose fields go along. */
  readonly form = input<string>();
  readonly preSets = input<CoreSitePluginsPreSets>();

  protected onTap(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    showNewContent(
      this,
      this.gather(this.args(), this.useOtherData(), this.form()),
      this.preSets(),
    );
  }
}
