import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  input,
  OnChanges,
  OnDestroy,
  output,
  SimpleChanges,
  ViewEncapsulation,
} from '@angular/core';

import type { CoreDownloadableFile } from '@/services/files/filepool';
import { CoreFilter, CoreFilterHelper } from '@/services/text/filter';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreLogger } from '@/services/util/logger';
import type { SiteFileOwner } from '../external-content/site-file';
import { onByDefault } from '../flag-input';
import { showFormulas } from './formulas';
import { letBoxesGrow } from './growing-boxes';
import { highlight } from './highlight';
import { keepPictures } from './keep-pictures';
import { loadPreparation } from './preparation';
import { followLink } from './text-links';
import { showTooltip } from './text-tooltips';

/** Without any of these a text is a name or a short remark. */
const BLOCKS = 'p, div, ul, ol, dl, h1, h2, h3, h4, h5, h6, pre, blockquote, figure, details';

/** Words with single blanks between them: no markup, no filters, no formulas. Most names and many remarks are such. */
const PLAIN = /^(?!.*\$\$)(?:[^\s<&\\]| (?! ))*$/;

/** The site's own player of interactive contents: the app has one, too. */
const CONTENTS = 'iframe[src*="/h5p/embed.php?"]';

/**
 * Shows a text from a site: safe, with the site's filters, its links and files working, and pleasant to read.
 * Every markup that wasn't written by us is shown with it.
 */
@Component({
  selector: 'core-format-text',
  template: '',
  styleUrl: './format-text.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: {
    '[class.is-clean]': 'clean()',
    '[class.is-name]': '!adaptImg()',
    '[attr.inert]': 'disabled() ? "" : null',
    '(click)': 'openTapped($event)',
    '(keydown)': 'openPressed($event)',
  },
})
export class CoreFormatTextComponent implements OnChanges, OnDestroy {
  readonly text = input<string | null>();
  /** Where the text belongs ("course", "module", "user", "system"), and the id of that. Plug-ins say so; nothing depends on it. */
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();
  /** What the files in the text belong to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** The files in the text as the site has listed them, where it has. */
  readonly files = input<CoreDownloadableFile[]>();
  /** The site that the text comes from; the current one when absent. */
  readonly siteId = input<string>();
  /** False: without the site's filters. */
  readonly filter = input(true, { transform: onByDefault });
  /** Whether the site sent the text without applying its filters. */
  readonly wsNotFiltered = input(false, { transform: booleanAttribute });
  /** Shows the text without its markup. */
  readonly clean = input(false, { transform: booleanAttribute });
  /** With `clean`: on one line. */
  readonly singleLine = input(false, { transform: booleanAttribute });
  /** Marks this text wherever it occurs. */
  readonly highlight = input<string | null>();
  /** False: the text is a name, in which pictures are no higher than the line. */
  readonly adaptImg = input(true, { transform: onByDefault });
  /** Whether the text is out of sight for now, as in a slide that isn't the one shown. Nothing plays in it then. */
  readonly disabled = input(false, { transform: booleanAttribute });

  /** Fires once each time the text has been shown, with its formulas. Pictures may still be loading. */
  readonly afterRender = output<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly firstRendering = Promise.withResolvers<void>();
  private readonly injector = inject(Injector);
  private rendering = 0;
  private endPlayers?: () => void;
  private endGrowing?: () => void;

  constructor() {
    CoreElementRegistry.register(this.element, this);
  }

  /** Resolves once the text has been shown for the first time. */
  ready(): Promise<void> {
    return this.firstRendering.promise;
  }

  async ngOnChanges({ disabled, ...others }: SimpleChanges): Promise<void> {
    if (Object.keys(others).length) {
      await this.render();
    }
    if (disabled && this.disabled()) {
      this.stopPlaying();
    }
  }

  ngOnDestroy(): void {
    this.rendering++;
    this.endPlayers?.();
    this.endGrowing?.();
  }

  private get owner(): SiteFileOwner {
    return {
      siteId: this.siteId(),
      component: this.component(),
      componentId: this.componentId(),
      files: this.files(),
    };
  }

  protected openTapped(event: MouseEvent): void {
    showTooltip(event);
    followLink(event, this.element, this.owner);
  }

  protected openPressed(event: KeyboardEvent): void {
    if (event.key === 'Enter' || event.key === ' ') {
      showTooltip(event);
    }
  }

  private async render(): Promise<void> {
    const rendering = ++this.rendering;
    const text = String(this.text() ?? '').trim();
    // What needs no preparation comes with the page, and not a moment after it.
    const content = PLAIN.test(text) ? this.write(text) : await this.prepare(text);
    const players = content.querySelector(CONTENTS) && (await import('./content-players'));
    if (rendering !== this.rendering) {
      return;
    }
    this.endPlayers?.();
    this.endPlayers = players?.showPlayers(
      [...content.querySelectorAll<HTMLIFrameElement>(CONTENTS)],
      this.owner,
      this.injector,
    );
    this.element.classList.toggle('is-line', !content.querySelector(BLOCKS));
    keepPictures(this.element, content);
    this.element.replaceChildren(takeContents(content));

    this.letKeysScroll();
    this.endGrowing?.();
    this.endGrowing = letBoxesGrow(this.element);

    await showFormulas(this.element);
    if (rendering === this.rendering) {
      this.firstRendering.resolve();
      this.afterRender.emit();
    }
  }

  /** Parts that are wider than the screen can be scrolled with the keyboard too. */
  private letKeysScroll(): void {
    for (const part of this.element.querySelectorAll<HTMLElement>('.core-wide-content, pre')) {
      if (part.scrollWidth > part.clientWidth) {
        part.tabIndex = 0;
      }
    }
  }

  private async prepare(written: string): Promise<HTMLElement> {
    const text = await this.format(written);
    if (this.clean() || !/[<&]/.test(text)) {
      return this.write(text);
    }
    const { prepareContent } = await loadPreparation();

    return this.mark(await prepareContent(text, this.owner));
  }

  private write(text: string): HTMLElement {
    const content = document.createElement('span');
    content.textContent = text;

    return this.mark(content);
  }

  private mark(content: HTMLElement): HTMLElement {
    const found = this.highlight()?.trim();
    if (found) {
      highlight(content, found);
    }

    return content;
  }

  private async format(text: string): Promise<string> {
    const options = {
      clean: this.clean(),
      singleLine: this.singleLine(),
      filter: this.filter(),
      courseId: this.courseId(),
      wsNotFiltered: this.wsNotFiltered(),
    };
    if (!text || !options.filter) {
      return CoreFilter.formatText(text, options, [], this.siteId());
    }

    try {
      const level = this.contextLevel() ?? 'system';
      const id = this.contextInstanceId() ?? 0;
      return (
        await CoreFilterHelper.getFiltersAndFormatText(text, level, id, options, this.siteId())
      ).text;
    } catch (error) {
      CoreLogger.getInstance('CoreFormatTextComponent').warn('The filters failed', error);
      return CoreFilter.formatText(text, options, [], this.siteId());
    }
  }

  private stopPlaying(): void {
    this.element
      .querySelectorAll<HTMLMediaElement>('audio, video')
      .forEach((media) => media.pause());
    // Players in frames take no orders, but begin anew.
    this.element
      .querySelectorAll('iframe')
      .forEach((frame) => frame.setAttribute('src', frame.src));
  }
}

/** All at once: a function doesn't take as many arguments as some texts have paragraphs. */
function takeContents(element: HTMLElement): DocumentFragment {
  const range = document.createRange();
  range.selectNodeContents(element);

  return range.extractContents();
}
