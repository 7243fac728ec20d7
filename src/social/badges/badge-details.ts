import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';

/** A line about a badge. One without a value doesn't show. */
export interface BadgeDetail {
  /** The key of its name. */
  label?: string;
  value?: string;
  /** Where the value leads. */
  href?: string;
  /** The course in which the value is markup; 0 for that of the whole site. */
  courseId?: number;
  /** The key of what is wrong with it. */
  warning?: string | false;
}

/** What there is to know about a badge, below a heading. */
@Component({
  selector: 'addon-badges-details',
  template: `
    <h2>{{ heading() | translate }}</h2>
    <dl class="core-facts">
      @for (detail of details(); track $index) {
        @if (detail.value) {
          <div>
            @if (detail.label) {
              <dt>{{ detail.label | translate }}</dt>
            }
            <dd>
              @if (detail.href) {
                <a
                  core-link
                  [href]="detail.href"
                  [autoLogin]="false"
                  [showBrowserWarning]="!detail.href.startsWith('mailto:')"
                  >{{ detail.value }}</a
                >
              } @else if (detail.courseId !== undefined) {
                <core-format-text [text]="detail.value" [wsNotFiltered]="!detail.courseId" />
              } @else {
                {{ detail.value }}
              }
              @if (detail.warning) {
                <span class="warning">{{ detail.warning | translate }}</span>
              }
            </dd>
          </div>
        }
      }
    </dl>
  `,
  styles: `
    :host {
      display: block;
      margin-block-start: var(--space-6);
      overflow-wrap: anywhere;
    }
    h2 {
      margin-block-end: var(--space-2);
      font-size: var(--text-lead);
    }
    div {
      padding-block: var(--space-3);
      border-block-end: var(--hairline);
    }
    dd {
      white-space: pre-line;
    }
    .warning {
      color: var(--danger);
    }
  `,
  imports: [CoreFormatTextComponent, CoreLinkDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonBadgesDetailsComponent {
  /** The key of a text. */
  readonly heading = input.required<string>();
  readonly details = input.required<BadgeDetail[]>();
}

/** An address of somebody, to write to. */
export const mailDetail = (label: string, address?: string): BadgeDetail => ({
  label,
  value: address,
  href: address && `mailto:${address}`,
});

/** A page on the web. */
export const linkDetail = (label: string, url?: string): BadgeDetail => ({
  label,
  value: url,
  href: url,
});

/** What the badge shows that somebody has learnt, as others describe it. */
export const alignmentDetails = (
  alignment: { targetName: string; targetUrl: string }[] = [],
): BadgeDetail[] =>
  alignment.map(({ targetName, targetUrl }) => ({ value: targetName, href: targetUrl }));
