import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  DoCheck,
  ElementRef,
  inject,
  input,
  numberAttribute,
  OnChanges,
  OnDestroy,
  OnInit,
  output,
  signal,
  SimpleChanges,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { Subscription } from 'rxjs';

import { UiZone } from '@/platform/ui-zone';
import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreDom } from '@/services/util/dom';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { CoreAutoRowsDirective } from '../directives/auto-rows';
import { CoreNoticeComponent } from '../notice/notice';
import { CoreEditorDrafts, type EditorDraft, type EditorDraftKey } from './drafts';
import type { TextEditing } from './editing/text-editing';
import type { EditorTool } from './editing/tools';
import { CoreEditorToolbarComponent, type EditorToolState } from './editor-toolbar';
import { readPlainText, writePlainText } from './plain-text';

/**
 * Edits a text with its formatting. The text is that of `control`, and also stands in the form as a field with the name.
 * It is null while the text is empty, and comes back exactly as it was as long as nobody changes it.
 *
 * With `autoSave`, what somebody writes is kept until `CoreForms` tells that the form around was sent or given up. A
 * draft belongs to the context, the `elementId` and the `draftExtraParams`.
 */
@Component({
  selector: 'core-rich-text-editor',
  templateUrl: './rich-text-editor.html',
  // The text looks as it will when others read it.
  styleUrls: ['../format-text/format-text.scss', './rich-text-editor.scss'],
  encapsulation: ViewEncapsulation.None,
  imports: [
    CoreAutoRowsDirective,
    CoreEditorToolbarComponent,
    CoreNoticeComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(click)': "mode() === 'starting' && focus()" },
})
export class CoreRichTextEditorComponent implements OnInit, OnChanges, DoCheck, OnDestroy {
  readonly control = input<AbstractControl<string | null>>();
  readonly name = input('');
  readonly placeholder = input('');
  /** What screen readers call the field, where its placeholder doesn't name it. */
  readonly fieldName = input('');
  /** What the files in the text belong to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  readonly autoSave = input(false, { transform: booleanAttribute });
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input(0, { transform: numberAttribute });
  readonly elementId = input<string | number>();
  readonly draftExtraParams = input<Record<string, unknown>>();

  readonly contentChanged = output<string | null>();

  protected readonly mode = signal<'starting' | 'rich' | 'plain'>('starting');
  protected readonly tools = signal<EditorToolState[]>([]);
  protected readonly isEmpty = signal(true);
  /** Whether somebody writes already, in the plain field, while the editor is on its way. */
  protected readonly isEarly = signal(false);
  protected readonly draft = signal<EditorDraft | undefined>(undefined);
  /** Whether the draft is what the editor shows. Otherwise it is offered. */
  protected isDraftShown = false;
  /** In the plain field; markup when the text has formatting that would be lost in there. */
  protected readonly plainText = signal('');
  protected isPlainMarkup = false;
  protected value: string | null = null;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly plainField = viewChild<ElementRef<HTMLTextAreaElement>>('plain');
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly place = viewChild.required<ElementRef<HTMLElement>>('place');
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly sight = new ResizeObserver(() => this.startWhenSeen());
  private editing?: TextEditing;
  private isEditable = true;
  private isDestroyed = false;
  private changes?: Subscription;
  /** What stood there before the draft. */
  private textAside: string | null = null;
  /** The text that the page gave. */
  private original: string | null = null;
  private releaseInput?: () => void;
  private isWaitingForForm = false;

  ngOnInit(): void {
    // Pages fill their forms while these are still hidden, so there is nothing to compare a draft with before.
    this.sight.observe(this.element);
  }

  ngOnChanges({ control, ...others }: SimpleChanges): void {
    if (control) {
      this.changes?.unsubscribe();
      this.changes = this.control()?.valueChanges.subscribe((value) => this.take(value));
      this.take(this.control()?.value ?? null);
    } else if (others['draftExtraParams'] || others['elementId'] || others['contextInstanceId']) {
      void this.findDraft();
    }
  }

  ngDoCheck(): void {
    const isEditable = !this.control()?.disabled;
    if (isEditable !== this.isEditable) {
      this.isEditable = isEditable;
      this.editing?.setEditable(isEditable);
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.sight.disconnect();
    this.changes?.unsubscribe();
    this.editing?.destroy();
    this.releaseInput?.();
  }

  /** Puts the cursor at the end of the text. Until the editor is there, a plain field takes what is typed. */
  focus(): void {
    if (this.mode() === 'rich') {
      this.editing!.focus();
      return;
    }
    this.isEarly.set(this.mode() === 'starting');
    // Phones open their keyboard only for a field that is there at once.
    this.changeDetector.detectChanges();
    this.plainField()?.nativeElement.focus({ preventScroll: true });
  }

  /** Empties the text, and forgets its draft. */
  clearText(): void {
    this.show(null);
    this.tell(null);
    this.settle();
  }

  protected get label(): string {
    return this.fieldName() || this.placeholder() || Translate.instant('core.editor.text');
  }

  /** A text with formatting has to wait for the editor. */
  protected get mustWait(): boolean {
    return this.mode() === 'starting' && this.isPlainMarkup;
  }

  protected get isDisabled(): boolean {
    return !this.isEditable;
  }

  protected get draftDate(): string {
    return CoreTimeUtils.userDate(this.draft()!.timemodified, 'core.strftimedatetimeshort');
  }

  /** Puts the draft in the place of what is there, or the other way round. Neither gets lost. */
  protected switchDraft(): void {
    this.isDraftShown = !this.isDraftShown;
    const text = this.isDraftShown ? this.draft()!.text : this.textAside;
    this.textAside = this.value;
    this.show(text);
    this.tell(text);
    this.saveDraft();
  }

  protected forgetDraft(): void {
    this.setDraft(undefined);
    this.deleteDraft();
  }

  protected typePlain(text: string): void {
    this.plainText.set(text);
    this.change((this.isPlainMarkup ? text : writePlainText(text)) || null);
  }

  protected leave(): void {
    this.control()?.markAsTouched();
  }

  protected readonly runTool = (tool: EditorTool): void => {
    tool.run(this.editing!.editor);
  };

  private startWhenSeen(): void {
    if (this.element.getClientRects().length) {
      this.sight.disconnect();
      void UiZone.run(() => this.start());
    }
  }

  private async start(): Promise<void> {
    const isRich = await CoreUtils.ignoreErrors(
      CoreConfig.get(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, true),
      true,
    );
    try {
      if (isRich) {
        const { TextEditing } = await import('./editing/text-editing');
        if (!this.isDestroyed) {
          // What happens inside is no business of the page's, up to a change of the text.
          UiZone.zone.runOutsideAngular(() => this.startEditing(TextEditing));
        }
      }
    } catch (error) {
      CoreLogger.getInstance('CoreRichTextEditorComponent').error('No formatting', error);
    }
    if (this.isDestroyed) {
      return;
    }
    this.mode.set(this.editing ? 'rich' : 'plain');
    this.show(this.value);
    this.goOn();
    await this.findDraft();
  }

  /** Whoever writes already goes on in the editor. Their field goes last, or phones would close their keyboard. */
  private goOn(): void {
    const field = this.plainField()?.nativeElement;
    if (this.editing && field && field === document.activeElement) {
      // As markup, the text has lost them.
      this.editing.focus(/\s*$/.exec(field.value)![0]);
    }
    this.isEarly.set(false);
  }

  private startEditing(Editing: typeof TextEditing): void {
    this.editing = new Editing(this.place().nativeElement, {
      owner: {
        siteId: this.siteId,
        component: this.component(),
        componentId: this.componentId(),
      },
      label: this.label,
      onChange: (html) => {
        const isBlank = !this.editing!.hasWords && CoreDom.htmlIsBlank(html);
        UiZone.run(() => this.change(isBlank ? null : html));
      },
      onMove: () => this.updateTools(),
      onLeave: () => UiZone.run(() => this.leave()),
    });
    this.editing.setEditable(this.isEditable);
  }

  /** The page has set the text. */
  private take(value: string | null): void {
    if ((value || null) !== this.value) {
      this.original = value || null;
      this.show(this.original);
      this.release();
      this.setDraft(undefined);
      void this.findDraft();
    }
  }

  private show(value: string | null): void {
    this.value = value;
    const plain = readPlainText(value ?? '');
    this.isPlainMarkup = plain === undefined;
    this.plainText.set(plain ?? value ?? '');
    this.editing?.setText(value ?? '');
    this.updateTools();
  }

  /** Somebody has changed the text. */
  private change(value: string | null): void {
    if (value === this.value) {
      return;
    }
    this.tell(value);
    if (this.isDraftShown) {
      this.setDraft(undefined);
    }
    if (value === this.original) {
      this.deleteDraft();
    } else {
      this.saveDraft();
    }
  }

  private saveDraft(): void {
    const key = this.draftKey;
    if (key && this.value !== this.original) {
      CoreEditorDrafts.save(key, this.value ?? '', this.original ?? '');
      this.settleWithForm();
    }
  }

  private tell(value: string | null): void {
    this.value = value;
    if (value === this.original) {
      this.release();
    } else {
      this.releaseInput ??= holdUnsavedInput();
    }
    const control = this.control();
    control?.markAsDirty();
    control?.setValue(value);
    const field = this.field().nativeElement;
    field.value = value ?? '';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    this.contentChanged.emit(value);
  }

  /** The text was sent, or given up. */
  private readonly settle = (): void => {
    this.original = this.value;
    this.setDraft(undefined);
    this.release();
    this.deleteDraft();
  };

  private settleWithForm(): void {
    if (!this.isWaitingForForm) {
      this.isWaitingForForm = true;
      CoreEditorDrafts.onFormEnd(this.element.closest('form') ?? this.element, this.settle);
    }
  }

  private release(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }

  private get draftKey(): EditorDraftKey | undefined {
    const params = Object.entries(this.draftExtraParams() ?? {}).sort();
    const place = [this.contextLevel(), this.contextInstanceId(), this.elementId(), params];

    return this.autoSave() && this.siteId
      ? { siteId: this.siteId, id: JSON.stringify(place) }
      : undefined;
  }

  private deleteDraft(): void {
    const key = this.draftKey;
    if (key) {
      CoreEditorDrafts.delete(key);
    }
  }

  /** Brings back what was written before. When the text has changed since, it is only offered. */
  private async findDraft(): Promise<void> {
    const key = this.draftKey;
    if (this.mode() === 'starting' || !key) {
      return;
    }
    const draft = await CoreUtils.ignoreErrors(CoreEditorDrafts.read(key));
    const isCurrent = key.id === this.draftKey?.id && this.value === this.original;
    if (!draft || !isCurrent || this.isDestroyed) {
      return;
    }

    this.settleWithForm();
    if (draft.text === (this.value ?? '')) {
      return;
    }
    this.setDraft(draft);
    if (draft.original === (this.original ?? '')) {
      this.switchDraft();
    }
  }

  private setDraft(draft: EditorDraft | undefined): void {
    this.draft.set(draft);
    this.isDraftShown = false;
  }

  private updateTools(): void {
    const { editing } = this;
    if (!editing) {
      return;
    }
    const states = editing.tools
      .filter((tool) => tool.isShown?.(editing.editor) ?? true)
      .map((tool) => ({
        tool,
        isActive: tool.isActive?.(editing.editor),
        isPossible: tool.isPossible?.(editing.editor) ?? true,
      }));
    const { isEmpty } = editing;
    if (isEmpty !== this.isEmpty() || JSON.stringify(states) !== JSON.stringify(this.tools())) {
      UiZone.run(() => {
        this.isEmpty.set(isEmpty);
        this.tools.set(states);
      });
    }
  }
}
