import {
  afterEveryRender,
  ChangeDetectionStrategy,
  Component,
  type DoCheck,
  input,
  type OnChanges,
  type OnDestroy,
  output,
  signal,
  type SimpleChanges,
  viewChild,
  ViewContainerRef,
  ViewEncapsulation,
} from '@angular/core';

import { CoreSites } from '@/services/sites/sites';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { CoreCompiledView } from './compile-markup';
import { CoreSitePluginsFailureComponent } from './failure';
import { PluginView } from './plugin-view';
import { requireScripts } from '../start/script-permission';

/**
 * Shows markup of a site's plug-in as a live view, and runs its script with that view as `this`. Whatever fails in either
 * shows as one error in its place. For nothing else than what the site's plug-ins answer: other templates go through
 * `core-safe-template`.
 */
@Component({
  selector: 'core-compile-html',
  template: `
    <ng-container #place />
    @if (failure() ?? view()?.failure(); as error) {
      <core-site-plugins-failure [error]="error" />
    } @else if (isAwaited()) {
      <core-loading [fullscreen]="false" />
    }
  `,
  styleUrl: './compile-html.scss',
  encapsulation: ViewEncapsulation.None,
  imports: [CoreLoadingComponent, CoreSitePluginsFailureComponent],
  // `jsData` changes in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCompileHtmlComponent implements OnChanges, DoCheck, OnDestroy {
  readonly text = input<string>();
  readonly javascript = input<string>();
  /** What the markup and the script reach by name. */
  readonly jsData = input<Record<string, unknown>>();
  /** Each new value that isn't false makes the view anew, also of the same markup. */
  readonly forceCompile = input<unknown>();
  /** Shown in place of the view: why the plug-in couldn't start. */
  readonly failure = input<unknown>();

  /** The view, after its script has run and before it is drawn. */
  readonly created = output<CoreCompiledView>();

  protected readonly view = signal<PluginView | undefined>(undefined);
  /** The compiler has to be loaded for the first view. */
  protected readonly isAwaited = signal(false);

  private readonly place = viewChild.required('place', { read: ViewContainerRef });
  private readonly siteId = CoreSites.getCurrentSiteId();
  private compilations = 0;
  /** The view that is shown goes on with its own data until the next one is there. */
  private isCompiling = false;

  constructor() {
    // Scripts change lists in place whenever they like, and what stands around this may not be looked at then.
    afterEveryRender(() => this.view()?.draw());
  }

  /** What the markup and the script have become, while there is a view. */
  get instance(): CoreCompiledView | undefined {
    return this.view()?.instance;
  }

  ngOnChanges({ text, javascript, failure, forceCompile }: SimpleChanges): void {
    if (text || javascript || failure || forceCompile?.currentValue) {
      void this.compile();
    }
  }

  ngDoCheck(): void {
    if (!this.isCompiling) {
      this.view()?.update(this.jsData());
    }
  }

  ngOnDestroy(): void {
    this.compilations++;
    this.view()?.tell('ionViewWillUnload');
    this.show(undefined);
  }

  /** What the view's function of this name answers; nothing when there is none. */
  callComponentFunction(name: string, params: unknown[] = []): unknown {
    return this.view()?.call(name, params);
  }

  private async compile(): Promise<void> {
    const compilation = ++this.compilations;
    const isLatest = () => compilation === this.compilations;
    const text = this.text() ?? '';
    const javascript = this.javascript() ?? '';
    this.isCompiling = false;
    if (this.failure() || !(text || javascript)) {
      return this.show(undefined);
    }

    if (this.view()?.failure()) {
      this.show(undefined);
    }
    const view = new PluginView();
    this.isCompiling = true;
    this.isAwaited.set(!this.view()?.instance);
    try {
      await requireScripts();
      const [type, objects] = await Promise.all([
        import('./compile-markup').then((m) => m.compileMarkup(text)),
        import('./script-objects').then((m) => m.getScriptObjects(this.siteId)),
      ]);
      if (isLatest()) {
        this.show(view);
        await view.start(
          this.place(),
          { type, objects, javascript, data: this.jsData() },
          (instance) => this.created.emit(instance),
        );
      }
    } catch (error) {
      if (isLatest()) {
        this.show(view);
        view.fail(error);
      }
    }
  }

  private show(view: PluginView | undefined): void {
    this.isCompiling = false;
    this.isAwaited.set(false);
    if (view !== this.view()) {
      this.view()?.end();
      this.view.set(view);
    }
  }
}
