import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  numberAttribute,
  OnInit,
  output,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreAutoFocusDirective } from '../directives/auto-focus';
import { onByDefault } from '../flag-input';
import { CoreSearchHistory, type CoreSearchHistoryEntry } from './search-history';

/** Whoever types on doesn't want to see what the letters before have found. */
const TYPING_MS = 150;

/** A field to search with. With a `searchArea` it offers what was searched for before. */
@Component({
  selector: 'core-search-box',
  templateUrl: './search-box.html',
  styleUrl: './search-box.scss',
  imports: [CoreAutoFocusDirective, FormsModule, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(click)': 'focusField($event)' },
})
export class CoreSearchBoxComponent implements OnInit {
  readonly searchLabel = input<string>(Translate.instant('core.search'));
  readonly placeholder = input<string>(Translate.instant('core.search'));
  readonly autocorrect = input<'on' | 'off'>('on');
  readonly spellcheck = input(true, { transform: onByDefault });
  readonly autoFocus = input(false, { transform: booleanAttribute });
  /** The fewest characters to search for. */
  readonly lengthCheck = input(3, { transform: (value: unknown) => numberAttribute(value, 3) });
  readonly showClear = input(true, { transform: onByDefault });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly initialSearch = input('');
  /** Searches while people type, where the answer is at hand. */
  readonly instant = input(false, { transform: booleanAttribute });
  /** Under which former searches are kept. Without it there are none. */
  readonly searchArea = input('');

  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onSubmit = output<string>();
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onClear = output<void>();

  /** What the field holds. */
  searchText = '';
  protected searched = '';
  protected history: CoreSearchHistoryEntry[] = [];
  protected historyShown = false;
  protected showLengthAlert = false;

  private typing?: number;
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.typing));
  }

  ngOnInit(): void {
    this.searchText = this.initialSearch();
    void this.loadHistory();
  }

  /** While there is nothing to look for, the glass belongs to the field. */
  protected focusField({ target }: Event): void {
    if ((target as Element).matches('.field')) {
      this.element.querySelector('input')?.focus();
    }
  }

  protected submitForm(event?: Event): void {
    event?.preventDefault();
    event?.stopPropagation();
    this.showLengthAlert = this.searchText.length < this.lengthCheck();
    if (this.showLengthAlert) {
      return;
    }

    void this.saveToHistory(this.searchText);
    CoreForms.triggerFormSubmittedEvent(
      this.element.querySelector('form'),
      false,
      CoreSites.getCurrentSiteId(),
    );
    this.historyShown = false;
    this.search();
    if (this.instant()) {
      // All is there. The keyboard would cover it.
      CoreKeyboard.close();
    }
  }

  protected type(): void {
    clearTimeout(this.typing);
    if (this.instant()) {
      this.typing = window.setTimeout(() => this.search(), TYPING_MS);
    }
  }

  private search(): void {
    clearTimeout(this.typing);
    this.searched = this.searchText;
    this.onSubmit.emit(this.searchText);
  }

  protected searchAgain({ searchedtext }: CoreSearchHistoryEntry): void {
    if (searchedtext !== this.searched) {
      this.searchText = searchedtext;
      this.submitForm();
    }
  }

  /** Gives up the search. */
  clearForm(): void {
    clearTimeout(this.typing);
    this.searched = '';
    this.searchText = '';
    this.showLengthAlert = false;
    this.onClear.emit();
  }

  /** Going on to a button or an entry of the history isn't leaving. */
  protected hideHistoryOutside({ relatedTarget }: FocusEvent): void {
    this.historyShown &&= this.element.contains(relatedTarget as Node | null);
  }

  private async saveToHistory(text: string): Promise<void> {
    const area = this.searchArea();
    if (area) {
      await CoreUtils.ignoreErrors(
        CoreSearchHistory.insertOrUpdateSearchText(area, text.toLowerCase()),
      );
      await this.loadHistory();
    }
  }

  private async loadHistory(): Promise<void> {
    const area = this.searchArea();
    if (area) {
      this.history = await CoreUtils.ignoreErrors(
        CoreSearchHistory.getSearchHistory(area),
        this.history,
      );
    }
  }
}
