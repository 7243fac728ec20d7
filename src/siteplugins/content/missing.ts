import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSitePlugins } from '../siteplugins';

/** Fills a page whose plug-in hasn't started yet, or isn't there any more. */
@Component({
  selector: 'core-site-plugins-missing',
  template: `
    <core-loading [hideUntil]="isSettled()">
      <core-empty-box icon="fas-puzzle-piece" [message]="'core.siteplugins.missing' | translate" />
    </core-loading>
  `,
  imports: [CoreEmptyBoxComponent, CoreLoadingComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSitePluginsMissingComponent {
  protected readonly isSettled = computed(
    () => CoreSitePlugins.areLoaded() || !CoreSitePluginsState.areOffered,
  );
}
