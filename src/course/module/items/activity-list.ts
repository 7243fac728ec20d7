import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  forwardRef,
  input,
  output,
} from '@angular/core';

import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreListFrameComponent } from '@/ui/list/list-frame';
import { CORE_SHOWN_LIST } from '@/ui/list/list-item';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreCourseActivityComponent } from '../activity';
import { CoreActivityTitleComponent } from '../activity-title';
import type { CoreActivityListBase } from './activity-list-base';

/**
 * What all activities show alike that are a list of items. Rows stand inside it, and in elements with `above` what stands
 * above them, such as a search; elements with `tool` stand beside the button for a new item:
 *
 *     <core-activity-list [activity]="this" emptyIcon="fas-book" [emptyText]="…" [newText]="…">
 *       <core-search-box above … />
 *       @for (entry of list.items; track entry.id) {
 *         <ion-item button [coreListItem]="entry">…</ion-item>
 *       }
 *     </core-activity-list>
 */
@Component({
  selector: 'core-activity-list',
  template: `
    <core-list-frame
      [class.fills-page]="activity().courseContentsPage"
      [list]="activity().list"
      [canRefresh]="activity().loaded"
      (refresh)="activity().doRefresh($event)"
    >
      @if (!activity().courseContentsPage) {
        <core-activity-title collapsible [module]="activity().module()" [name]="activity().title" />
      }
      <core-course-activity [activity]="activity()">
        <ng-content select="[above]" />
        <core-list-items
          [list]="activity().list"
          [emptyIcon]="emptyIcon()"
          [emptyText]="emptyText()"
          [newText]="newText()"
          [hasPages]="hasPages()"
          (refresh)="activity().doRefresh()"
          (addItem)="addItem.emit()"
        >
          <ng-content select="[tool]" ngProjectAs="[tool]" />
          <ng-content />
        </core-list-items>
      </core-course-activity>
    </core-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
    // The rows reach to the edges, as in other lists.
    core-list-items {
      --rows-margin: calc(-1 * var(--space-4));
    }
  `,
  imports: [
    CoreActivityTitleComponent,
    CoreCollapsibleTitleDirective,
    CoreCourseActivityComponent,
    CoreListFrameComponent,
    CoreListItemsComponent,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  providers: [
    { provide: CORE_SHOWN_LIST, useExisting: forwardRef(() => CoreActivityListComponent) },
  ],
})
export class CoreActivityListComponent {
  readonly activity = input.required<CoreActivityListBase>();
  readonly emptyIcon = input.required<string>();
  readonly emptyText = input.required<string>();
  /** What the button for a new item says; nothing while people can't add any. */
  readonly newText = input<string>();
  /** Whether the activity has people turn the pages of the list, rather than load more as they scroll. */
  readonly hasPages = input(false, { transform: booleanAttribute });

  readonly addItem = output();

  readonly list = computed(() => this.activity().list);
}
