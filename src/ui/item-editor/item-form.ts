import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  contentChildren,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { NgControl } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreNoticeComponent } from '../notice/notice';
import type { CoreItemEditor } from './item-editor';

/**
 * On the form of an item that may be unsent: `<form [core-item-editor]="editor" [formGroup]="form">`. Before the fields, it
 * says what people should know: that the site has refused the item, or that there is another version.
 */
@Component({
  selector: 'form[core-item-editor]',
  template: `
    @if (editor().problem(); as problem) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        {{ 'core.course.workrefused' | translate: { $a: problem } }}
      </core-notice>
    }
    @if (editor().isReadOnly()) {
      <core-notice icon="fas-lock" kind="warning" role="status">
        {{ 'core.editor.closed' | translate }}
      </core-notice>
    } @else if (editor().other(); as other) {
      <core-notice icon="fas-pen" kind="info" role="status">
        {{ texts[other.kind][0] | translate: { $a: dateOf(other.time) } }}
        <ion-button fill="clear" [disabled]="isWaiting()" (click)="showOther()">
          {{ texts[other.kind][1] | translate }}
        </ion-button>
        @if (other.kind === 'draft') {
          <ion-button fill="clear" (click)="forgetDraft()">
            {{ 'core.editor.deletedraft' | translate }}
          </ion-button>
        }
      </core-notice>
    }
    <ng-content />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--space-4);
    }
  `,
  imports: [CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '(input)': 'editor().goOn(); decide($event.target)',
    // Fields with choices above the form.
    '(ionDismiss)': 'decide($event.target)',
    '(focusout)': 'editor().touch()',
    '(ionChange)': 'editor().goOn()',
    // Lists of files change in place.
    '(change)': 'editor().goOn(); editor().note()',
  },
})
export class CoreItemFormComponent implements AfterViewInit {
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  readonly editor = input.required<CoreItemEditor<any, any, any>>({ alias: 'core-item-editor' });

  protected readonly texts = {
    draft: ['core.editor.draftoffered', 'core.editor.showdraft'],
    original: ['core.editor.draftshown', 'core.editor.showoriginal'],
    changed: ['core.editor.changedmeanwhile', 'core.editor.showchanged'],
  };
  /** Whether somebody wants to see what a slow site still has to tell. */
  protected readonly isWaiting = signal(false);
  private readonly controls = contentChildren(NgControl, { descendants: true });
  private readonly fields = contentChildren<unknown, ElementRef<HTMLElement>>(NgControl, {
    descendants: true,
    read: ElementRef,
  });
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngAfterViewInit(): void {
    this.editor().element = this.element;
  }

  /** Whoever types or chooses the same again has decided for it, though the field tells of no change then. */
  protected decide(target: EventTarget | null): void {
    const at = this.fields().findIndex(({ nativeElement }) =>
      nativeElement.contains(target as Node),
    );
    this.controls()[at]?.control?.markAsDirty();
    this.editor().touch(target);
  }

  /** Until a slow site has told what stands there without the draft, that stays in sight: an empty form would be untrue. */
  protected async showOther(): Promise<void> {
    const editor = this.editor();
    if (editor.isAwaited() && editor.other()?.kind === 'original') {
      const inForm = () => JSON.stringify([editor.id(), editor.input()]);
      const former = inForm();
      this.isWaiting.set(true);
      await editor.look({ atOnce: true });
      this.isWaiting.set(false);
      const isOver = editor.state() !== 'editing' || editor.isReadOnly() || !editor.other();
      if (isOver || inForm() !== former) {
        // Whoever has gone on with the draft keeps it in sight, and can ask again.
        return;
      }
      if (editor.isAwaited()) {
        void CoreDomUtils.showErrorModal('core.errorloadingcontent', true);
        return;
      }
    }
    editor.switch();
  }

  /** After "Use draft", what stood in the form before is offered. People could take that for the draft that they have just used. */
  protected async forgetDraft(): Promise<void> {
    const editor = this.editor();
    const ask = () => CoreDomUtils.showDeleteConfirm('core.editor.confirmdeletedraft');
    if (!editor.showsDraft() || (await CoreUtils.promiseWorks(ask()))) {
      editor.forgetDraft();
    }
  }

  protected dateOf(time: number): string {
    return CoreTimeUtils.userDate(time, 'core.strftimedatetimeshort');
  }
}
