/*
 * Draws a competency's position as one line: the framework's name, then each ancestor after a
 * slash, from the outermost to the nearest. A single `text` template renders the names, whether
 * they end up in a link, in a button or on their own. What can be opened follows from
 * `asSiteLinks` together with `showlinks` of the path. The component doesn't navigate to
 * competencies itself: a tap on an ancestor emits its id through `opened`, and the parent decides
 * what happens.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import type { AddonCompetencyPath } from './competency.contract';

/** Where a competency stands: its framework, and the competencies that it is a part of. */
@Component({
  selector: 'addon-competency-path',
  template: `
    @if (frameworkUrl(); as url) {
      <a core-link [href]="url">
        <ng-container
          [ngTemplateOutlet]="text"
          [ngTemplateOutletContext]="{ $implicit: path().framework.name }"
        />
      </a>
    } @else {
      <ng-container
        [ngTemplateOutlet]="text"
        [ngTemplateOutletContext]="{ $implicit: path().framework.name }"
      />
    }
    @for (ancestor of path().ancestors; track ancestor.id) {
      <span aria-hidden="true"> &nbsp;/&nbsp; </span>
      @if (canOpen()) {
        <button type="button" (click)="opened.emit(ancestor.id)">
          <ng-container
            [ngTemplateOutlet]="text"
            [ngTemplateOutletContext]="{ $implicit: ancestor.name }"
          />
        </button>
      } @else {
        <ng-container
          [ngTemplateOutlet]="text"
          [ngTemplateOutletContext]="{ $implicit: ancestor.name }"
        />
      }
    }

    <ng-template #text let-name>
      <core-format-text [text]="name" />
    </ng-template>
  `,
  styleUrl: './details.scss',
  styles: `
    :host {
      line-height: 2;
    }
    core-format-text {
      display: inline;
    }
  `,
  imports: [CoreFormatTextComponent, CoreLinkDirective, NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyPathComponent {
  readonly path = input.required<AddonCompetencyPath>();
  /** False: the competencies can be opened in any case, and the framework can't. */
  readonly asSiteLinks = input(true);
  /** The id of the competency that somebody wants to see. */
  readonly opened = output<number>();

  /**
   * With `asSiteLinks` false, ancestors are buttons even when `showlinks` is false or missing.
   * With it true, `showlinks` decides.
   */
  protected readonly canOpen = computed(() => !this.asSiteLinks() || !!this.path().showlinks);
  protected readonly frameworkUrl = computed(() => {
    const { framework, pluginbaseurl, pagecontextid, showlinks } = this.path();

    // Undefined makes the template draw the name without a link. Otherwise framework 3 in context
    // 1 gives `/competencies.php?competencyframeworkid=3&pagecontextid=1` after `pluginbaseurl`.
    return this.asSiteLinks() && showlinks
      ? `${pluginbaseurl}/competencies.php?competencyframeworkid=${framework.id}&pagecontextid=${pagecontextid}`
      : undefined;
  });
}
