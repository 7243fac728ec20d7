import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  output,
  viewChild,
  ViewContainerRef,
  ViewEncapsulation,
} from '@angular/core';

import { CoreWait } from '@/services/util/wait';
import { ComponentData } from '../dynamic-component/connect-data';
import type { SiteFileOwner } from '../external-content/site-file';
import { letBoxesGrow } from '../format-text/growing-boxes';
import { prepareContent } from '../format-text/prepare-content';
import { followLink } from '../format-text/text-links';
import { scopeCSS } from '../style/prefix-css';
import { fillTemplate, findPlaces, type TemplatePart, type TemplatePlace } from './fill-template';
import { addItems, type TemplateList, textOfList } from './template-list';

/** What is out of sight is made once the page has slid in, after so many milliseconds. */
const MAKE_REST_AFTER = 300;
let count = 0;
/** Few items are lower than this, so that the first ones fill the screen. */
const ITEM_HEIGHT = 100;

/**
 * Shows a template that people have written on the site, with our texts and components at its marks:
 * `<core-safe-template text="<b>[[Title]]</b> ##edit##" [parts]="{ '[[Title]]': title, '##edit##': { component, data } }">`.
 * Nothing of the template runs, and its styles stay inside.
 */
@Component({
  selector: 'core-safe-template',
  template: `<div #content></div>
    <ng-container #views />`,
  styleUrl: './safe-template.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[attr.data-template]': 'number', '(click)': 'openLink($event)' },
})
export class CoreSafeTemplateComponent implements OnChanges, OnDestroy {
  /** Of a long list, the first items come alone, and the others once the page has slid in. */
  readonly text = input<string | TemplateList | null>();
  /** What stands in place of each mark. */
  readonly parts = input<Record<string, TemplatePart>>({});
  /** A style sheet for the template. */
  readonly css = input<string | null>();
  /** The site that the template comes from; the current one when absent. */
  readonly siteId = input<string>();
  /** What the files in the template belong to. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  /** Fires each time the template is there to be seen. */
  readonly afterRender = output<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly views = viewChild.required('views', { read: ViewContainerRef });
  private styles?: CSSStyleSheet;
  /** By which its styles find it. */
  protected readonly number = ++count;
  private rendering = 0;
  private endGrowing?: () => void;

  async ngOnChanges(): Promise<void> {
    const rendering = ++this.rendering;
    const text = this.text() ?? '';
    // Only the first time: later, people may have scrolled down.
    const [first, rest] = rendering === 1 ? divide(text) : [text];
    const outOfSight = await this.show(first, rendering);
    if (!outOfSight.length && !rest) {
      return;
    }
    if (this.content().nativeElement.getBoundingClientRect().bottom > window.innerHeight) {
      await CoreWait.wait(MAKE_REST_AFTER);
    }
    if (rendering === this.rendering) {
      this.fill(outOfSight);
    }
    if (rest && !(await this.add(rest, rendering))) {
      this.fill(await this.show(text, rendering));
    }
  }

  ngOnDestroy(): void {
    this.rendering++;
    this.endGrowing?.();
    this.useStyles();
  }

  /** Shows the template, and answers the places of components that nobody sees yet. */
  private async show(text: string | TemplateList, rendering: number): Promise<TemplatePlace[]> {
    const { content, places } = await this.prepare(text);
    if (rendering !== this.rendering) {
      return [];
    }

    const css = this.css();
    this.useStyles(css ? scopeCSS(css, `[data-template="${this.number}"]`) : undefined);
    this.views().clear();
    this.content().nativeElement.replaceChildren(...content.childNodes);
    const isNear = places.map(
      ({ place }) => place.getBoundingClientRect().top < window.innerHeight,
    );
    this.fill(places.filter((_, index) => isNear[index]));
    this.afterRender.emit();

    return places.filter((_, index) => !isNear[index]);
  }

  private useStyles(styles?: CSSStyleSheet): void {
    const others = document.adoptedStyleSheets.filter((sheet) => sheet !== this.styles);
    document.adoptedStyleSheets = styles ? [...others, styles] : others;
    this.styles = styles;
  }

  /** Adds more items to those shown. Answers false where the template doesn't allow that. */
  private async add(items: TemplateList, rendering: number): Promise<boolean> {
    const { content, places } = await this.prepare(items);
    if (rendering !== this.rendering) {
      return true;
    }
    const isAdded = addItems(this.content().nativeElement, content);
    if (isAdded) {
      this.fill(places);
    }

    return isAdded;
  }

  private async prepare(text: string | TemplateList) {
    const template = typeof text === 'string' ? text : textOfList(text);
    const parts = new Map(Object.entries(this.parts()).filter(([mark]) => template.includes(mark)));
    const content = await prepareContent(fillTemplate(template, parts), this.owner);

    return { content, places: findPlaces(content, parts) };
  }

  private fill(places: TemplatePlace[]): void {
    for (const { place, part } of places) {
      const view = this.views().createComponent(part.component);
      new ComponentData(view).update({ ...part.data });
      // Some elements, such as icons, only look at what they are given before they come into the page.
      view.changeDetectorRef.detectChanges();
      place.replaceWith(view.location.nativeElement);
    }
    this.endGrowing?.();
    this.endGrowing = letBoxesGrow(this.element);
  }

  protected openLink(event: MouseEvent): void {
    followLink(event, this.element, this.owner);
  }

  private get owner(): SiteFileOwner {
    return {
      siteId: this.siteId(),
      component: this.component(),
      componentId: this.componentId(),
    };
  }
}

/** The part that fills the screen, and the other items. */
function divide(text: string | TemplateList): [string | TemplateList, TemplateList?] {
  const count = Math.ceil(window.innerHeight / ITEM_HEIGHT);
  if (typeof text === 'string' || text.items.length <= count) {
    return [text];
  }
  const { items } = text;

  return [
    { ...text, items: items.slice(0, count) },
    { ...text, items: items.slice(count) },
  ];
}
