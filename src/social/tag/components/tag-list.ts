import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CORE_TAG_PAGE_NAME } from '../tag';
import type { CoreTagItem } from '../tag.contract';

/** The tags of an item. Each leads to all that carries it. */
@Component({
  selector: 'core-tag-list',
  template: `
    @for (tag of tags(); track tag.id) {
      <button type="button" (click)="openTag(tag, $event)">{{ tag.name }}</button>
    }
  `,
  styleUrl: './tag-list.scss',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreTagListComponent {
  readonly tags = input<CoreTagItem[] | null>([]);

  protected async openTag(tag: CoreTagItem, event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { id: tagId, name: tagName, collectionid: collectionId } = tag;
    await CoreNavigator.navigateToSitePath(`${CORE_TAG_PAGE_NAME}/index`, {
      params: { tagId, tagName, collectionId },
    });
  }
}
