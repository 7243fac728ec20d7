import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';

import { UiPopovers } from '@/services/dialogs/ui-overlays';
import { isSameOwner } from '../written-page';
import type { AddonModWikiSubwiki } from '../wiki.contract';

/** The groups or people whose pages somebody can read. Closes with the chosen ones. */
@Component({
  selector: 'addon-mod-wiki-subwiki-picker',
  template: `
    <ion-list lines="none">
      @for (subwiki of subwikis; track subwiki) {
        <ion-item
          button
          [detail]="false"
          [attr.aria-current]="isCurrent(subwiki) ? 'true' : null"
          (click)="choose(subwiki)"
        >
          <ion-label>{{ subwiki.name }}</ion-label>
        </ion-item>
      }
    </ion-list>
  `,
  imports: [IonItem, IonLabel, IonList],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWikiSubwikiPickerComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input({ required: true }) subwikis!: AddonModWikiSubwiki[];
  @Input({ required: true }) current!: AddonModWikiSubwiki;

  protected isCurrent(subwiki: AddonModWikiSubwiki): boolean {
    return isSameOwner(subwiki, this.current);
  }

  protected choose(subwiki: AddonModWikiSubwiki): void {
    void UiPopovers.dismiss(this.isCurrent(subwiki) ? undefined : subwiki);
  }
}
