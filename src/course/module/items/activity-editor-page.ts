import { Directive, ElementRef, inject } from '@angular/core';

import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreActivityItemPage } from './activity-item-page';

/**
 * The base of the pages where people write an item of an activity. A subclass has the form and its `editor`, which it opens
 * at the end of `fetchContent` with `openEditor`:
 *
 *     <core-item isEditor [page]="this" [name]="…">
 *       <form [core-item-editor]="editor" [formGroup]="form" (ngSubmit)="save()">
 *         …
 *         <core-item-buttons [editor]="editor" [canSave]="…" (discard)="discard()" />
 *       </form>
 *     </core-item>
 */
@Directive()
export abstract class CoreActivityEditorPage<Content = unknown>
  extends CoreActivityItemPage<Content>
  implements CorePageWithInput
{
  readonly beside: CoreBesideList = new CoreBesideList();

  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  protected abstract readonly editor: CoreItemEditor<any, any, any>;
  /** The item that is changed; nothing for a new one. */
  protected abstract readonly itemId: string | undefined;
  /** The path at which people read an item: `entry/12`. */
  protected abstract readonly pathOf: (id: string) => string;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private opening?: Promise<unknown>;

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected async save(): Promise<void> {
    if (await this.editor.save()) {
      // Whoever changes an item has come from its page.
      await (this.itemId ? CoreNavigator.leavePage(this.element) : this.showItem());
    }
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await this.beside.leave();
    }
  }

  /**
   * Fills the form, once. An item that was sent meanwhile, and can't be changed here any more, shows as it is now. Where
   * nothing can be added, this fails with the reason, unless somebody has begun something.
   */
  protected async openEditor(
    activityId: number,
    canAdd = true,
    whyNot = 'core.course.cannotadditem',
  ): Promise<void> {
    this.opening ??= this.editor.open(activityId, this.itemId);
    try {
      if (await this.opening) {
        await this.showItem();
      } else if (!this.itemId) {
        this.editor.allow(canAdd, whyNot);
      }
    } catch (error) {
      this.opening = undefined;
      throw error;
    }
  }

  private async showItem(): Promise<void> {
    await this.moveTo(this.pathOf(this.editor.id()));
  }
}
