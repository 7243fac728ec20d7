import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { currentLocale } from '@/services/util/numbers';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import type { AddonModWikiListedPage } from '../shown-page';

/** All pages that belong together: where people begin to read, then the others from A to Z. Closes with the chosen one. */
@Component({
  selector: 'addon-mod-wiki-map',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'addon.mod_wiki.map' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <nav [attr.aria-label]="'addon.mod_wiki.map' | translate">
        <ion-list>
          @for (page of sortedPages; track page) {
            <ion-item
              button
              [detail]="false"
              [attr.aria-current]="isCurrent(page) ? 'page' : null"
              (click)="close(isCurrent(page) ? undefined : page)"
            >
              <ion-label>
                {{ page.title }}
                @if (page.unsent; as unsent) {
                  <p>
                    <core-not-sent [of]="unsent" />
                  </p>
                }
              </ion-label>
            </ion-item>
          }
        </ion-list>
      </nav>
    </ion-content>
  `,
  styles: `
    [aria-current] {
      --color: var(--accent-text);
      font-weight: var(--weight-strong);
    }
  `,
  imports: [
    CoreNotSentComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWikiMapComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input({ required: true }) current!: AddonModWikiListedPage;
  @Input({ required: true }) set pages([first, ...others]: AddonModWikiListedPage[]) {
    const { compare } = new Intl.Collator(currentLocale());
    this.sortedPages = [first, ...others.sort((a, b) => compare(a.title, b.title))];
  }

  protected sortedPages: AddonModWikiListedPage[] = [];

  protected isCurrent({ id, unsent }: AddonModWikiListedPage): boolean {
    return id === this.current.id && unsent?.id === this.current.unsent?.id;
  }

  protected close(page?: AddonModWikiListedPage): void {
    void UiModals.dismiss(page);
  }
}
