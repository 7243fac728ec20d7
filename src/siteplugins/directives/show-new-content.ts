import type { Signal } from '@angular/core';

import { openContentPage } from '../content/open-content';
import type { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import type { CoreSitePluginsArgs, CoreSitePluginsPreSets } from '../siteplugins';

/** What markup says about the content that a tap leads to. What it leaves out is as in the content around it. */
export interface NewContentInputs {
  parentContent: CoreSitePluginsPluginContentComponent | null;
  component: Signal<string | undefined>;
  method: Signal<string | undefined>;
  title: Signal<string | undefined>;
  /** Whether it takes the place of the content around it. */
  samePage: Signal<boolean>;
  /** `true` passes on the data of the content around it. */
  jsData: Signal<Record<string, unknown> | boolean | undefined>;
  ptrEnabled: Signal<boolean>;
}

export function showNewContent(
  { parentContent: parent, ...inputs }: NewContentInputs,
  args: CoreSitePluginsArgs,
  preSets?: CoreSitePluginsPreSets,
): void {
  const wanted = inputs.jsData();
  const jsData = (wanted === true ? parent?.data() : wanted) || {};
  const component = inputs.component() || parent?.component();
  const method = inputs.method() || parent?.method();

  if (inputs.samePage()) {
    parent?.updateContent(args, component, method, jsData, preSets);
  } else if (component && method) {
    openContentPage(component, method, {
      title: inputs.title() || parent?.pageTitle(),
      args,
      initResult: parent?.initResult(),
      jsData,
      preSets,
      ptrEnabled: inputs.ptrEnabled(),
    });
  }
}
