import { ChangeDetectionStrategy, Component, type SimpleChanges, viewChild } from '@angular/core';

import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import type { CoreSitePluginsHandler } from '../handler';
import { CoreSitePlugins, type CoreSitePluginsArgs } from '../siteplugins';

/** A block that a plug-in draws, with its heading. */
@Component({
  selector: 'core-site-plugins-block',
  template: `
    @if (handler?.handlerSchema?.method; as method) {
      <core-site-plugins-plugin-content
        [component]="handler!.plugin.component"
        [method]="method"
        [args]="args"
        [initResult]="handler!.initResult"
        [data]="{ block }"
        [fullscreen]="false"
      />
    }
  `,
  imports: [CoreSitePluginsPluginContentComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class]': 'handler?.plugin?.component', style: 'display: block' },
})
export class CoreSitePluginsBlockComponent extends CoreBlockComponentBase {
  protected handler?: CoreSitePluginsHandler;
  protected args: CoreSitePluginsArgs = {};

  private readonly content = viewChild(CoreSitePluginsPluginContentComponent);
  private isOutdated = false;

  constructor() {
    super('CoreSitePluginsBlockComponent');
  }

  override ngOnChanges(changes: SimpleChanges): void {
    if (!this.handler) {
      const { block, contextLevel, instanceId } = this;
      this.handler = CoreSitePlugins.getSitePluginHandler(
        CoreBlockDelegate.getHandlerName(block.name),
      );
      this.args = { contextlevel: contextLevel, instanceid: instanceId, blockid: block.instanceid };
    }
    super.ngOnChanges(changes);
  }

  override async invalidateContent(): Promise<void> {
    const { plugin, handlerSchema } = this.handler ?? {};
    if (plugin && handlerSchema?.method) {
      this.isOutdated = true;
      await CoreSitePlugins.invalidateContent(plugin.component, handlerSchema.method, this.args);
    }
  }

  /** Only when people ask for it: pages also read their blocks again by themselves, while somebody may be typing here. */
  protected override async fetchContent(): Promise<void> {
    if (this.isOutdated) {
      this.isOutdated = false;
      await this.content()?.refreshContent(false);
    }
  }
}
