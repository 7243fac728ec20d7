import { computed, Directive, signal } from '@angular/core';

import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { CoreEditedItems } from '@/ui/item-editor/edited-items';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreCourseActivityComponentBase } from './activity-base';

/**
 * The base of main components with a form for the one answer that each person gives, such as to a choice or a survey. The
 * form stays beside what was saved. A subclass makes the `editor` with `editorOf(form)`, and in `prepare` it fills the form
 * with `showForm`. Where people can't answer any more, `core-course-left-over` shows what they had begun.
 */
@Directive()
export abstract class CoreActivityAnswerBase<
  Input extends object,
  Data,
  Content = unknown,
> extends CoreCourseActivityComponentBase<Content> {
  protected abstract readonly work: CoreOfflineWork<Data>;
  protected abstract readonly editor: CoreItemEditor<Input, Data, unknown>;

  /** What somebody has filled in and the site doesn't take any more, as markup. */
  protected readonly leftOver = computed(() => {
    const other = this.editor.other();
    const isLeftOver = other?.kind === 'draft' && !this.canAnswer();

    return isLeftOver ? this.work.getText!(this.toData(other.input as Input)) : '';
  });

  /** What the person has saved, also when the site doesn't know it yet. */
  protected readonly saved = signal<Input | undefined>(undefined);
  private readonly canAnswer = signal(false);

  /** What the form shows of an answer that waits. */
  protected abstract toInput(data: Data): Input;
  protected abstract toData(input: Input): Data;

  override takesInput(): boolean {
    return this.canAnswer();
  }

  /** Asks before something is lost that somebody has filled in. */
  override canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected editorOf(
    form: CoreEditedItems<Input, Data, unknown>['form'],
  ): CoreItemEditor<Input, Data, unknown> {
    const { syncService, siteId, work } = this;

    return new CoreItemEditor({
      form,
      work,
      sync: syncService,
      createId: () => String(this.module().instance),
      fill: (data) => this.toInput(data),
      save: (id, input) => {
        const data = this.toData(input);
        return syncService.save(work, { id, instance: this.module().instance, siteId, data });
      },
    });
  }

  /** Shows what is saved, on this device or else on the site, unless somebody is changing it. */
  protected async showForm(onSite: Input, canAnswer: boolean): Promise<void> {
    const { instance } = this.module();
    const unsent = await CoreOfflineSend.getEntry(this.work, this.siteId, String(instance));
    // What the site has refused doesn't wait any more: it can be changed, and saved again, where people can still answer.
    this.hasOffline = unsent?.problem === null;
    const saved = unsent && (this.hasOffline || canAnswer) ? this.toInput(unsent.data) : onSite;
    await this.editor.stay(instance, saved);
    if (!canAnswer) {
      this.editor.setAside();
    }
    this.canAnswer.set(canAnswer);
    this.saved.set(saved);
  }

  /** Sends what is in the form, or stores it. Answers false when the site refuses it; the form then keeps everything. */
  protected async saveForm(): Promise<boolean> {
    const isSaved = !!(await this.editor.save());
    if (!isSaved) {
      // Others may have been faster, and the form has followed nothing meanwhile.
      void this.loadAgain();
    }

    return isSaved;
  }
}
