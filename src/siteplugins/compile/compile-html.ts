import {
  afterEveryRender,
  ChangeDetectionStrategy,
  Component,
  type ComponentRef,
  type DoCheck,
  type EnvironmentInjector,
  input,
  type OnChanges,
  type OnDestroy,
  output,
  signal,
  type SimpleChanges,
  type Type,
  viewChild,
  ViewContainerRef,
  ViewEncapsulation,
} from '@angular/core';

import { getSingletonsInjector } from '@/platform/singleton';
import { CoreLogger } from '@/services/util/logger';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { ChangedEntries } from './changed-entries';
import type { CoreCompiledView } from './compile-markup';
import { CoreSitePluginsFailureComponent } from './failure';
import { runScript } from './run-script';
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
    @if (failure() ?? ownFailure(); as error) {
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

  protected readonly ownFailure = signal<unknown>(undefined);
  /** The compiler has to be loaded for the first view. */
  protected readonly isAwaited = signal(false);

  private readonly place = viewChild.required('place', { read: ViewContainerRef });
  private view?: ComponentRef<CoreCompiledView>;
  private changedData = new ChangedEntries();
  private compilations = 0;

  constructor() {
    // Scripts change lists in place whenever they like, and what stands around this may not be looked at then.
    afterEveryRender(() => this.view?.hostView.detectChanges());
  }

  /** The view, while there is one. */
  get instance(): CoreCompiledView | undefined {
    return this.view?.instance;
  }

  ngOnChanges({ text, javascript, failure, forceCompile }: SimpleChanges): void {
    if (text || javascript || failure || forceCompile?.currentValue) {
      void this.compile();
    }
  }

  ngDoCheck(): void {
    if (this.view) {
      Object.assign(this.view.instance, this.changedData.take(this.jsData()));
    }
  }

  ngOnDestroy(): void {
    this.compilations++;
    this.tell('ionViewWillUnload');
    this.removeView();
  }

  /** What the view's function of this name answers; nothing when there is none. */
  callComponentFunction(name: string, params: unknown[] = []): unknown {
    const action = this.instance?.[name];

    return typeof action === 'function' ? action.apply(this.instance, params) : undefined;
  }

  private async compile(): Promise<void> {
    const compilation = ++this.compilations;
    const isLatest = () => compilation === this.compilations;
    const text = this.text();
    this.ownFailure.set(undefined);
    if (this.failure() || !(text || this.javascript())) {
      return this.removeView();
    }

    this.isAwaited.set(!this.view);
    try {
      await requireScripts();
      const [type, objects] = await Promise.all([
        import('./compile-markup').then((m) => m.compileMarkup(text ?? '')),
        import('./script-objects').then((m) => m.getScriptObjects()),
      ]);
      if (isLatest()) {
        await this.createView(type, objects);
      }
    } catch (error) {
      if (isLatest()) {
        this.fail(error);
      }
    }
  }

  private async createView(type: Type<CoreCompiledView>, objects: object): Promise<void> {
    this.removeView();
    const view = this.place().createComponent(type, {
      environmentInjector: getSingletonsInjector() as EnvironmentInjector,
      // A view can't be taken away while it is drawn.
      onError: (error) => queueMicrotask(() => view === this.view && this.fail(error)),
    });
    this.view = view;
    this.changedData = new ChangedEntries();
    Object.assign(view.instance, objects, this.changedData.take(this.jsData()), {
      element: view.location.nativeElement,
    });

    const result = runScript(this.javascript() ?? '', view.instance);
    this.created.emit(view.instance);
    view.hostView.detectChanges();
    await Promise.all([result, this.callComponentFunction('ngAfterViewInit')]);
  }

  private fail(error: unknown): void {
    CoreLogger.getInstance('CoreCompileHtmlComponent').error('A plug-in has failed', error);
    this.removeView();
    this.ownFailure.set(error || new Error());
  }

  /** Whatever the script does when it hears of its end, that comes. */
  private tell(end: string): void {
    try {
      this.callComponentFunction(end);
    } catch (error) {
      CoreLogger.getInstance('CoreCompileHtmlComponent').warn('A plug-in did not end well', error);
    }
  }

  private removeView(): void {
    this.isAwaited.set(false);
    this.tell('ngOnDestroy');
    this.view?.destroy();
    this.view = undefined;
  }
}
