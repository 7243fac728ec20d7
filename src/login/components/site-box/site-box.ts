import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';

import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';

/** Shows on which site people are about to sign in. */
@Component({
  selector: 'core-login-site-box',
  template: `
    <div class="login-site">
      @if (showLogo()) {
        @if (shownLogo(); as url) {
          <img
            core-external-content
            alt=""
            [url]="url"
            [siteId]="siteId()"
            (error)="shownLogo.set(undefined)"
          />
        } @else {
          <img src="assets/img/login_logo.png" alt="" />
        }
      }
      @if (name(); as name) {
        <h2>
          @if (hasMarkup()) {
            @defer (on immediate) {
              <core-format-text [text]="name" [filter]="false" [adaptImg]="false" />
            }
          } @else {
            {{ name }}
          }
        </h2>
      }
      @if (address(); as address) {
        <p>{{ address }}</p>
      }
    </div>
  `,
  styleUrl: '../../login-screen.scss',
  imports: [CoreExternalContentDirective, CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreLoginSiteBoxComponent {
  readonly name = input<string>();
  readonly address = input<string>();
  /** The app's own logo shows when the site has none, or when it can't be loaded. */
  readonly logoUrl = input<string>();
  readonly showLogo = input(true);
  readonly siteId = input<string>();

  /** Few names do, and what shows them is heavy for the first screen. */
  protected readonly hasMarkup = computed(() => /[<&]/.test(this.name() ?? ''));
  protected readonly shownLogo = linkedSignal(() => this.logoUrl());
}
