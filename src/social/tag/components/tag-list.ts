import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CORE_TAG_PAGE_NAME } from '../tag';
import type { CoreTagItem } from '../tag.contract';

/** The tags of an item. Each leads to all that carries it. */
@Component({
  selector: 'core-tag-list',
  template: `
    @if (showLabel()) {
      <span>{{ 'core.tag.tags' | translate }}:</span>
    }
    @for (tag of tags(); track tag.id) {
      <button type="button" (click)="openTag(tag, $event)">{{ tag.name }}</button>
    }
  `,
  styleUrl: './tag-list.scss',
  imports: [TranslatePipe],
  host: { '[class.has-label]': 'showLabel()' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagListComponent {
  readonly tags = input<CoreTagItem[] | null>([]);
  /** As a quiet line of its own below the item, which begins with "Tags:". */
  readonly showLabel = input(false, { transform: booleanAttribute });

  protected async openTag(tag: CoreTagItem, event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { id: tagId, name: tagName, collectionid: collectionId } = tag;
    await CoreNavigator.navigateToSitePath(`${CORE_TAG_PAGE_NAME}/index`, {
      params: { tagId, tagName, collectionId },
    });
  }
}
