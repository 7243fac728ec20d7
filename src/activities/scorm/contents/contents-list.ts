import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { AddonModScormHelper, type AddonModScormTocEntry } from '../scorm-helper';

/** The contents of a package, to choose a part. */
@Component({
  selector: 'addon-mod-scorm-contents-list',
  templateUrl: './contents-list.html',
  styleUrl: './contents-list.scss',
  imports: [CoreFormatTextComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModScormContentsListComponent {
  readonly toc = input.required<AddonModScormTocEntry[]>();
  /** The id of the part that is shown. */
  readonly selected = input<number>();
  readonly canViewScores = input(false);
  /** Whether people can choose a part at all. */
  readonly isOpen = input(true);

  readonly choose = output<AddonModScormTocEntry>();

  protected readonly entries = computed(() => this.toc().filter(({ isvisible }) => isvisible));
  protected readonly canOpen = (entry: AddonModScormTocEntry) =>
    this.isOpen() && AddonModScormHelper.canOpen(entry);
}
