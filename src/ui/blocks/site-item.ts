import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { visitLink } from '../link/visit-link';
import { CoreModIconComponent } from '../module-icon/module-icon';

/** The activity that a card stands for. */
export interface BlockSiteItem {
  name: string;
  /** Its page on the site, as markup writes it. */
  url: string;
  /** The id of what filters of texts go by. */
  contextInstanceId: number;
  courseId?: number;
  iconUrl?: string;
  modname?: string;
  instance?: number;
  purpose?: string;
  branded?: boolean;
}

/** A card that opens an activity. What else is to be told stands inside the tags, with further buttons marked `action`. */
@Component({
  selector: 'core-block-site-item',
  template: `
    @let shown = item();
    @if (shown.iconUrl) {
      <core-mod-icon
        [modicon]="shown.iconUrl"
        [modname]="shown.modname ?? null"
        [componentId]="shown.instance"
        [purpose]="shown.purpose ?? null"
        [isBranded]="shown.branded"
        [colorize]="colorizeIcons || asksForColor()"
      />
    }
    <div class="text">
      <div [attr.role]="headingLevel() ? 'heading' : null" [attr.aria-level]="headingLevel()">
        <button type="button" [attr.aria-label]="label()" (click)="openItem()">
          <core-format-text [text]="shown.name" />
        </button>
      </div>
      <ng-content />
    </div>
    <ng-content select="[action]" />
  `,
  styleUrl: './site-item.scss',
  imports: [CoreFormatTextComponent, CoreModIconComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreBlockSiteItemComponent {
  readonly item = input.required<BlockSiteItem>();
  /** What the button is called, where that is more than the name. */
  readonly label = input<string>();
  /** For names that are headings. */
  readonly headingLevel = input<number>();

  /** Newer sites send icons in their colours. */
  protected readonly colorizeIcons = !CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('4.4');
  /** Unless the address says that the icon is grey and wants its colour from whoever shows it. */
  protected readonly asksForColor = computed(() => {
    const url = CoreText.decodeHTMLEntities(this.item().iconUrl ?? '');

    return CoreUrl.getThemeImageUrlParam(url, 'filtericon') === '1';
  });

  protected async openItem(): Promise<void> {
    await openSiteAddress(this.item().url);
  }
}

/** Opens a page of the site, in the app where that can show it. Until it is there, nothing else can be tapped. */
export async function openSiteAddress(url: string): Promise<void> {
  await visitLink(CoreText.decodeHTMLEntities(url));
}
