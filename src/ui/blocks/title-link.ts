import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator, type CoreSiteNavigationOptions } from '@/services/navigation/navigator';

/** A block that is only a way to a page. */
@Component({
  selector: 'core-block-title-link',
  template: `
    <button type="button" (click)="openLink()">
      {{ title() | translate }}
      <ion-icon name="fas-chevron-right" aria-hidden="true" />
    </button>
  `,
  styles: `
    :host {
      display: block;
    }
    button {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-3);
      width: 100%;
      min-height: var(--target);
      padding: var(--space-3);
      border: var(--hairline);
      border-radius: var(--radius);
      background: var(--surface);
      color: inherit;
      font: inherit;
      font-weight: var(--weight-strong);
      text-align: start;
      cursor: pointer;

      &:hover {
        border-color: var(--line-strong);
      }
    }
    ion-icon {
      flex: none;
      color: var(--text-quiet);
    }
  `,
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreBlockTitleLinkComponent {
  readonly title = input.required<string>();
  readonly link = input.required<string>();
  readonly linkParams = input<Record<string, unknown>>();
  readonly navOptions = input<CoreSiteNavigationOptions>();

  protected async openLink(): Promise<void> {
    await CoreNavigator.navigateToSitePath(this.link(), {
      ...this.navOptions(),
      params: this.linkParams(),
    });
  }
}
