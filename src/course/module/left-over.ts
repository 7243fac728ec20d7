import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { type BegunItem, findBegun } from '@/ui/item-editor/item-draft';
import { CoreNoticeComponent } from '@/ui/notice/notice';

/** In the place of a form that can't be sent any more: people can read, copy or give up what they had filled in. */
@Component({
  selector: 'core-course-left-over',
  template: `
    <core-notice icon="fas-pen" kind="warning" role="status">
      @if (title()) {
        <strong>{{ title() }}</strong><br />
      }
      {{ 'core.course.leftover' | translate }}
      <ion-button fill="clear" (click)="show()">{{
        'core.course.showwork' | translate
      }}</ion-button>
      <ion-button fill="clear" (click)="discard()">
        {{ 'core.course.discardwork' | translate }}
      </ion-button>
    </core-notice>
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseLeftOverComponent {
  /** What tells it from others. */
  readonly title = input('');
  /** Markup. */
  readonly text = input.required<string>();
  readonly files = input<CoreFormFile[]>([]);

  readonly discarded = output();

  protected async show(): Promise<void> {
    const title = this.title() || Translate.instant('core.course.writtenwork');
    await CoreContentViewer.viewText(title, this.text(), {
      displayCopyButton: true,
      filter: false,
      files: this.files(),
    });
  }

  protected async discard(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (await CoreUtils.promiseWorks(isSure)) {
      this.discarded.emit();
    }
  }
}

/** What somebody has begun in an activity, and can't finish any more. */
export interface LeftOver {
  begun: BegunItem;
  title: string;
  /** Markup. */
  text: string;
}

/** Finds it in an activity with this id of its own. */
export async function findLeftOver(
  sync: CoreActivitySync,
  instance: number,
  siteId: string,
): Promise<LeftOver[]> {
  const all = await findBegun(sync.works, siteId, instance);
  const described = all.map((begun) => {
    const { work, entry } = begun;
    const title = work.getTitle?.(entry.data) ?? '';

    // Until it is saved, a typed text has lines and no markup.
    return { begun, title, text: CoreText.formatHtmlLines(work.getText?.(entry.data) ?? '') };
  });
  const readable = described.filter(({ begun, ...it }) => it.text || begun.entry.files.length);
  // The activity has just been read: nobody asks the site once more.
  const isOver = await Promise.all(
    readable.map(
      async ({ begun }) => !(await sync.canSave(instance, begun.work, begun.entry, { siteId })),
    ),
  );

  return readable.filter((_, index) => isOver[index]);
}
