import {
  type ComponentRef,
  type EnvironmentInjector,
  signal,
  type Type,
  type ViewContainerRef,
} from '@angular/core';

import { getSingletonsInjector } from '@/platform/singleton';
import { CoreLogger } from '@/services/util/logger';
import { ChangedEntries } from './changed-entries';
import type { CoreCompiledView } from './compile-markup';
import { runScript } from './run-script';

type Data = Record<string, unknown>;

export interface PluginViewParts {
  type: Type<CoreCompiledView>;
  /** What every script may use. */
  objects: object;
  javascript: string;
  /** What the markup and the script of this view reach by name. Followed while it changes in place. */
  data?: Data;
}

/**
 * One view of a plug-in, from its script to its end. Its data and its failure are its own: what comes after it begins anew.
 */
export class PluginView {
  /** Why it can't be shown. */
  readonly failure = signal<unknown>(undefined);

  private component?: ComponentRef<CoreCompiledView>;
  private data?: Data;
  private readonly changes = new ChangedEntries();
  private readonly logger = CoreLogger.getInstance('CoreCompileHtmlComponent');
  private hasEnded = false;

  /** What the markup reads, and the script has as `this`. */
  get instance(): CoreCompiledView | undefined {
    return this.component?.instance;
  }

  /** Runs the script, tells of the view, and draws it. */
  async start(
    place: ViewContainerRef,
    { type, objects, javascript, data }: PluginViewParts,
    created: (view: CoreCompiledView) => void,
  ): Promise<void> {
    const component = place.createComponent(type, {
      environmentInjector: getSingletonsInjector() as EnvironmentInjector,
      // A view can't be taken away while it is drawn.
      onError: (error) => queueMicrotask(() => this.fail(error)),
    });
    const { instance } = component;
    this.component = component;
    this.data = data;
    Object.assign(instance, objects, this.changes.take(data), {
      element: component.location.nativeElement,
    });

    const result = runScript(javascript, instance);
    created(instance);
    this.draw();
    await Promise.all([result, this.call('ngAfterViewInit')]);
  }

  /** Takes over what has changed in its data, or goes on with other data. */
  update(data = this.data): void {
    this.data = data;
    Object.assign(this.instance ?? {}, this.changes.take(data));
  }

  draw(): void {
    this.component?.hostView.detectChanges();
  }

  /** What the view's function of this name answers; nothing when there is none. */
  call(name: string, params: unknown[] = []): unknown {
    const action = this.instance?.[name];

    return typeof action === 'function' ? action.apply(this.instance, params) : undefined;
  }

  /** Whatever the script does when it hears of its end, that comes. */
  tell(end: string): void {
    try {
      this.call(end);
    } catch (error) {
      this.logger.warn('A plug-in did not end well', error);
    }
  }

  fail(error: unknown): void {
    if (!this.hasEnded) {
      this.logger.error('A plug-in has failed', error);
      this.end();
      this.failure.set(error || new Error());
    }
  }

  end(): void {
    this.hasEnded = true;
    this.tell('ngOnDestroy');
    this.component?.destroy();
    this.component = undefined;
  }
}
