import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnDestroy,
  OnInit,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { findPageScroll } from '../loading/page-scroll';
import type { EditorTool } from './editing/tools';

/** A tool as it stands where the cursor is. */
export interface EditorToolState {
  tool: EditorTool;
  /** Nothing for a tool that isn't switched on and off. */
  isActive?: boolean;
  isPossible: boolean;
}

/** The editor's tools, at the lower end of the text that is in sight: above the keyboard, where the thumb is. */
@Component({
  selector: 'core-editor-toolbar',
  template: `
    @for (state of states(); track state.tool.name) {
      <button
        type="button"
        [attr.aria-pressed]="state.isActive"
        [attr.aria-disabled]="!state.isPossible"
        [title]="'core.editor.' + state.tool.name | translate"
        [tabIndex]="$index === focused ? 0 : -1"
        (focus)="focused = $index"
        (click)="state.isPossible && run()(state.tool)"
      >
        <ion-icon
          aria-hidden="true"
          [class.is-small]="state.tool.name === 'subheading'"
          [class.is-directed]="state.tool.isDirected"
          [name]="state.tool.icon"
        />
      </button>
    }
  `,
  styleUrl: './editor-toolbar.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    role: 'toolbar',
    // Firefox has the Tab key stop at what scrolls.
    tabIndex: '-1',
    '[attr.aria-label]': 'label',
    // A tap on a tool leaves the cursor, and with it the keyboard, where it is.
    '(mousedown)': '$event.preventDefault()',
    '(keydown)': 'moveFocus($event)',
  },
})
export class CoreEditorToolbarComponent implements OnInit, OnDestroy {
  readonly states = input.required<EditorToolState[]>();
  readonly run = input.required<(tool: EditorTool) => void>();

  /** The one button that the Tab key finds; the arrows lead to the others. */
  protected focused = 0;
  protected readonly label = Translate.instant('core.editor.tools');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly listeners = new AbortController();

  ngOnInit(): void {
    const { signal } = this.listeners;
    for (const event of ['resize', 'scroll']) {
      visualViewport?.addEventListener(event, () => void this.stayAboveKeyboard(), { signal });
    }
  }

  ngOnDestroy(): void {
    this.listeners.abort();
  }

  protected moveFocus(event: KeyboardEvent): void {
    const buttons = Array.from(this.element.querySelectorAll('button'));
    const forward = this.element.matches(':dir(rtl)') ? 'ArrowLeft' : 'ArrowRight';
    const backward = forward === 'ArrowLeft' ? 'ArrowRight' : 'ArrowLeft';
    const target: Record<string, number> = {
      [forward]: (this.focused + 1) % buttons.length,
      [backward]: (this.focused + buttons.length - 1) % buttons.length,
      Home: 0,
      End: buttons.length - 1,
    };
    if (event.key in target) {
      event.preventDefault();
      buttons[target[event.key]].focus();
    }
  }

  /** Some browsers lay the keyboard over the page without telling it. */
  private async stayAboveKeyboard(): Promise<void> {
    const scroll = await findPageScroll(this.element);
    if (scroll && visualViewport) {
      const bottom = visualViewport.offsetTop + visualViewport.height;
      const covered = Math.max(0, scroll.getBoundingClientRect().bottom - bottom);
      this.element.style.setProperty('--covered', `${covered}px`);
    }
  }
}
