import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityListComponent } from '@/course/module/items/activity-list';
import { CoreActivityListBase } from '@/course/module/items/activity-list-base';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CoreItemStateComponent } from '@/ui/not-sent/item-state';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { AddonModGlossarySync } from '../glossary-sync';
import { WAYS } from './browse';
import { AddonModGlossaryEntriesSource, type AddonModGlossaryListedEntry } from './entries-source';

/** The entries of a glossary, to be browsed and searched. */
@Component({
  selector: 'addon-mod-glossary-index',
  templateUrl: './glossary-index.html',
  styleUrl: './glossary-index.scss',
  imports: [
    CoreActivityListComponent,
    CoreFormatTextComponent,
    CoreItemStateComponent,
    CoreListItemDirective,
    CoreSearchBoxComponent,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModGlossaryIndexComponent extends CoreActivityListBase<
  AddonModGlossaryListedEntry,
  AddonModGlossaryEntriesSource
> {
  readonly syncService = AddonModGlossarySync;

  protected readonly sourceClass = AddonModGlossaryEntriesSource;
  protected readonly ways = Object.entries(WAYS);
}
