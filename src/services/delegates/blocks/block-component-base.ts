import {
  Directive,
  ElementRef,
  inject,
  Input,
  type OnChanges,
  type OnInit,
  type SimpleChanges,
} from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreReadFailure, tellReaders } from '@/services/dialogs/read-failure';
import { Translate } from '@/services/lang/translate';
import { CoreLogger, type CoreLoggerInstance } from '@/services/util/logger';
import type { CoreServerBlock } from './block-delegate';

/** What blocks that read data of their own have in common. The logger is named after the subclass. */
@Directive()
export abstract class CoreBlockComponentBase implements OnInit, OnChanges {
  @Input() block!: CoreServerBlock;
  @Input() contextLevel!: string;
  @Input() instanceId!: number;

  /** Whether the first load has ended, well or not. */
  loaded = false;

  /** Why a block that says so itself, see `tellsFailure`, has nothing to show. */
  protected readonly failure = new CoreReadFailure();
  protected readonly logger: CoreLoggerInstance;
  protected readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Shown when the data can't be read and the error doesn't say why. */
  protected fetchContentDefaultError = Translate.instant('core.errorloadingcontent');

  constructor(loggerName: string) {
    this.logger = CoreLogger.getInstance(loggerName);
  }

  async ngOnInit(): Promise<void> {
    await this.load();
  }

  /** The page has read its blocks again: this one does the same, and shows what it has meanwhile. */
  ngOnChanges({ block }: SimpleChanges): void {
    if (block && !block.firstChange) {
      void this.load();
    }
  }

  /** For the page, before it reads everything anew: has the stored answers that the block uses expire. */
  async invalidateContent(): Promise<void> {}

  /** The page is in sight again. Blocks about what people do read it again. */
  async pageDidReturn(): Promise<void> {}

  /** Reads the block's data. */
  protected async fetchContent(): Promise<void> {}

  /** Shows what is new, and what is there when that can't be read. */
  protected async readAgain(): Promise<void> {
    try {
      await this.invalidateContent();
      await this.fetchContent();
      this.failure.clear();
    } catch (error) {
      this.logger.warn('The block could not read its data again', error);
    }
  }

  /** Whether the block has nothing to show, and shows the reason of `failure` in its place. Else a dialog tells it. */
  protected get tellsFailure(): boolean {
    return false;
  }

  protected async load(): Promise<void> {
    try {
      await this.fetchContent();
      this.failure.clear();
    } catch (error) {
      this.logger.warn('The block could not read its data', error);
      if (this.tellsFailure) {
        this.failure.tell(CoreDomUtils.getErrorMessage(error) ?? this.fetchContentDefaultError);
      } else {
        await tellReaders(this.element, error, this.fetchContentDefaultError);
      }
    }
    this.loaded = true;
  }
}
