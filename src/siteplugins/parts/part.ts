import { Directive, OnChanges, type SimpleChanges } from '@angular/core';

import { CoreSitePluginsCompileInitComponent } from '../compile-init-component';
import { CoreSitePlugins } from '../siteplugins';

/**
 * A piece of one of the app's screens that a plug-in draws. Its markup sees the inputs by their names. It keeps the handler
 * that it began with, since people may have filled something in.
 */
@Directive({ host: { '[class]': 'pluginClass', style: 'display: block' } })
export abstract class CoreSitePluginsPartComponent
  extends CoreSitePluginsCompileInitComponent
  implements OnChanges
{
  protected pluginClass = '';

  ngOnChanges(changes: SimpleChanges): void {
    if (!this.handlerSchema) {
      const name = this.getHandlerName();
      this.getHandlerData(name);
      this.pluginClass = CoreSitePlugins.getSitePluginHandler(name)?.plugin.component ?? '';
    }
    for (const [name, { currentValue }] of Object.entries(changes)) {
      this.offer(name, currentValue);
    }
  }

  /** The name under which the plug-in has joined the delegate. */
  protected abstract getHandlerName(): string;

  protected offer(name: string, value: unknown): void {
    this.jsData[name] = value;
  }
}
