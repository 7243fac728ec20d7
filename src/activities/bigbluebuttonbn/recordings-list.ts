import { ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSites } from '@/services/sites/sites';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModBBBPlayback, AddonModBBBRecording } from './recordings';

/** What was recorded in a classroom. Each recording opens to show how it can be played. */
@Component({
  selector: 'addon-mod-bbb-recordings',
  templateUrl: './recordings-list.html',
  styles: `
    ion-icon[slot='end'] {
      transition: transform var(--duration) var(--easing);

      &.is-open {
        transform: rotate(180deg);
      }
    }
    .inside {
      --padding-start: var(--space-4);
    }
  `,
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModBBBRecordingsComponent {
  readonly recordings = input.required<AddonModBBBRecording[]>();
  readonly component = input.required<string>();
  readonly cmId = input.required<number>();

  /** The place of the one that is open. */
  protected readonly expanded = signal<number | undefined>(undefined);

  protected toggle(index: number): void {
    this.expanded.update((open) => (open === index ? undefined : index));
  }

  protected async openPlayback({ url }: AddonModBBBPlayback): Promise<void> {
    try {
      await CoreSites.getRequiredCurrentSite().openInBrowserWithAutoLogin(url);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }
}
