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
import { prepareContent } from '../format-text/prepare-content';
import { followLink } from '../format-text/text-links';
import { scopeCSS } from '../style/prefix-css';
import { fillTemplate, findPlaces, type TemplatePart } from './fill-template';

/** What is out of sight is made once the page has slid in, after so many milliseconds. */
const MAKE_REST_AFTER = 300;

/**
 * Shows a template that people have written on the site, with our texts and components at its marks:
 * `<core-safe-template text="<b>[[Title]]</b> ##edit##" [parts]="{ '[[Title]]': title, '##edit##': { component, data } }">`.
 * Nothing of the template runs, and its styles stay inside.
 */
@Component({
  selector: 'core-safe-template',
  template: '<div #frame><div #content></div></div><ng-container #views />',
  styleUrl: './safe-template.scss',
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '(click)': 'openLink($event)' },
})
export class CoreSafeTemplateComponent implements OnChanges, OnDestroy {
  readonly text = input<string | null>();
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
  private readonly frame = viewChild.required<ElementRef<HTMLElement>>('frame');
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly views = viewChild.required('views', { read: ViewContainerRef });
  private readonly styles = document.createElement('style');
  private rendering = 0;

  async ngOnChanges(): Promise<void> {
    const rendering = ++this.rendering;
    const parts = new Map(Object.entries(this.parts()));
    const markup = fillTemplate(this.text() ?? '', parts);
    const content = await prepareContent(markup, this.owner);
    if (rendering !== this.rendering) {
      return;
    }

    this.styles.textContent = scopeCSS(this.css() ?? '');
    this.frame().nativeElement.append(this.styles);
    this.views().clear();
    const places = findPlaces(content, parts);
    this.content().nativeElement.replaceChildren(...content.childNodes);
    const isNear = places.map(
      ({ place }) => place.getBoundingClientRect().top < window.innerHeight,
    );
    this.fill(places.filter((_, index) => isNear[index]));
    this.afterRender.emit();
    if (isNear.includes(false)) {
      await CoreWait.wait(MAKE_REST_AFTER);
      if (rendering === this.rendering) {
        this.fill(places.filter((_, index) => !isNear[index]));
      }
    }
  }

  ngOnDestroy(): void {
    this.rendering++;
  }

  private fill(places: ReturnType<typeof findPlaces>): void {
    for (const { place, part } of places) {
      const view = this.views().createComponent(part.component);
      new ComponentData(view).update({ ...part.data });
      // Some elements, such as icons, only look at what they are given before they come into the page.
      view.changeDetectorRef.detectChanges();
      place.replaceWith(view.location.nativeElement);
    }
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
